#include "LibraryNames.h"

#include <link.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstdio>
#include <cstring>

#include "../Files.h"

namespace TRV {

namespace {

using FileHeader = ElfW(Ehdr);
using Segment = ElfW(Phdr);
using DynamicEntry = ElfW(Dyn);

constexpr unsigned char OWN_CLASS = sizeof(void*) == 8 ? ELFCLASS64 : ELFCLASS32;

/// Fewer where the file ends.
template <typename Record>
std::vector<Record> readRecords(OpenFile& file, uint64_t offset, uint64_t count) {
    std::vector<Record> records;
    if (file.seek(static_cast<int64_t>(offset), SEEK_SET)) {
        for (Record record{}; records.size() < count && file.read(&record, sizeof record) == sizeof record;) {
            records.push_back(record);
        }
    }
    return records;
}

/// The text that the loaded library would have at the address; empty when the file has none for it.
std::string textAt(OpenFile& file, std::vector<Segment> const& segments, uint64_t address) {
    auto const home = std::ranges::find_if(segments, [&](Segment const& segment) {
        return segment.p_type == PT_LOAD && address >= segment.p_vaddr &&
               address - segment.p_vaddr < segment.p_filesz;
    });
    std::array<char, PATH_MAX + 1> text{};
    if (home != segments.end() &&
        file.seek(static_cast<int64_t>(home->p_offset + (address - home->p_vaddr)), SEEK_SET)) {
        file.read(text.data(), PATH_MAX);
    }
    return text.data();
}

}  // namespace

LibraryNames libraryNamesOf(std::string const& path) {
    OpenFile file = OpenFile::forReading(path.c_str());
    FileHeader header{};
    if (file.read(&header, sizeof header) != sizeof header || memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 ||
        header.e_ident[EI_CLASS] != OWN_CLASS) {
        return {};
    }
    auto const segments = readRecords<Segment>(file, header.e_phoff, header.e_phnum);
    auto const dynamic = std::ranges::find(segments, ElfW(Word){PT_DYNAMIC}, &Segment::p_type);
    if (dynamic == segments.end()) {
        return {};
    }
    auto entries =
        readRecords<DynamicEntry>(file, dynamic->p_offset, dynamic->p_filesz / sizeof(DynamicEntry));
    entries.erase(std::ranges::find(entries, DT_NULL, &DynamicEntry::d_tag), entries.end());
    auto const texts = std::ranges::find(entries, DT_STRTAB, &DynamicEntry::d_tag);
    if (texts == entries.end()) {
        return {};
    }

    LibraryNames names;
    auto const textOf = [&](DynamicEntry const& entry) {
        return textAt(file, segments, uint64_t{texts->d_un.d_ptr} + entry.d_un.d_val);
    };
    for (DynamicEntry const& entry : entries) {
        if (entry.d_tag == DT_SONAME) {
            names.soname = textOf(entry);
        } else if (entry.d_tag == DT_NEEDED) {
            names.needed.push_back(textOf(entry));
        }
    }
    return names;
}

}  // namespace TRV
