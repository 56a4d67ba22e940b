/* The raw CMPI interface between the object manager and a provider plug-in: handles, codes and function
 * tables, as far as the suite calls them. On a real host the object manager brings its own.
 *
 * Paths, instances, arrays, date-times, texts and enumerations are opaque here: the object binding (CmpiCpp)
 * makes and reads them. A handle passed into a call belongs to the caller and lives as long as the call; a
 * handle that a call returns belongs to who called. */
#pragma once

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

/* One byte wide and not C++ bool, so that C and C++ code agree on the layout of the structs and
   calls that use it. */
typedef uint8_t CMPIBoolean;
typedef uint16_t CMPIType;
typedef uint32_t CMPIFlags;

/* Codes that say which member of a CMPIValue is in use. The two sides exchange them as numbers, so
   they must not be renumbered. */
enum {
    CMPI_null = 0,
    CMPI_boolean = 2,
    CMPI_real32 = 8,
    CMPI_real64 = 12,
    /* The signed codes further down equal the unsigned ones of the same width plus 64: uint16 is
       144 and sint16 is 208. */
    CMPI_uint8 = 128,
    CMPI_uint16 = 144,
    CMPI_uint32 = 160,
    CMPI_uint64 = 176,
    CMPI_sint8 = 192,
    CMPI_sint16 = 208,
    CMPI_sint32 = 224,
    CMPI_sint64 = 240,
    CMPI_instance = 4096,
    CMPI_ref = 4352,
    CMPI_string = 5632,
    CMPI_dateTime = 6144,
    /* A bit of its own above all the element codes, so it can be tested and removed with a mask.
       An array of uint16 has the code 8192 + 144 = 8336. */
    CMPI_ARRAY = 8192 /* added to the code of the elements */
};

/* The values are part of the interface and have gaps, so a new code needs its explicit number. */
typedef enum CMPIrc {
    CMPI_RC_OK = 0,
    CMPI_RC_ERR_FAILED = 1,
    CMPI_RC_ERR_ACCESS_DENIED = 2,
    CMPI_RC_ERR_INVALID_PARAMETER = 4,
    CMPI_RC_ERR_NOT_FOUND = 6,
    CMPI_RC_ERR_NOT_SUPPORTED = 7,
    CMPI_RC_ERR_ALREADY_EXISTS = 11,
    CMPI_RC_ERR_NO_SUCH_PROPERTY = 12,
    CMPI_RC_ERR_TYPE_MISMATCH = 13,
    CMPI_RC_ERR_METHOD_NOT_FOUND = 17,
    /* This code and the next are no errors: a provider returns them from cleanup to stay loaded,
       with 50 for the time being and with 51 for good. */
    CMPI_RC_DO_NOT_UNLOAD = 50,
    CMPI_RC_NEVER_UNLOAD = 51,
    CMPI_RC_ERR_INVALID_DATA_TYPE = 61,
    CMPI_RC_ERROR_SYSTEM = 100
} CMPIrc;

/* Declared ahead of their definitions, because the function tables take pointers to these structs,
   and the structs in turn point to their tables. */
typedef struct CMPIBroker CMPIBroker;
typedef struct CMPIContext CMPIContext;
typedef struct CMPIResult CMPIResult;
typedef struct CMPIInstanceMI CMPIInstanceMI;
typedef struct CMPIAssociationMI CMPIAssociationMI;
typedef struct CMPIMethodMI CMPIMethodMI;
typedef struct CMPIIndicationMI CMPIIndicationMI;

/* These types stay incomplete here, so code can pass their pointers on but can't look inside or
   take a size. A CMPIArgs pointer, for one, comes from a cast of the binding's CmpiArgs object. */
typedef struct CMPIString CMPIString;
typedef struct CMPIObjectPath CMPIObjectPath;
typedef struct CMPIInstance CMPIInstance;
typedef struct CMPIArray CMPIArray;
typedef struct CMPIDateTime CMPIDateTime;
typedef struct CMPIArgs CMPIArgs;
typedef struct CMPIEnumeration CMPIEnumeration;
typedef struct CMPISelectExp CMPISelectExp;

/* The text of a failed call lives until the thread's next call that fails. */
typedef struct CMPIStatus {
    CMPIrc rc;
    /* A borrowed pointer: whoever needs the text for longer must copy it, as copying the struct
       copies only the pointer. */
    char const* msg;
} CMPIStatus;

/* Nothing in the union tells which member was written. The type code that travels with it does, so
   both must be set as a pair, such as `boolean` with CMPI_boolean. */
typedef union CMPIValue {
    CMPIBoolean boolean;
    uint8_t uint8;
    uint16_t uint16;
    uint32_t uint32;
    uint64_t uint64;
    int8_t sint8;
    int16_t sint16;
    int32_t sint32;
    int64_t sint64;
    float real32;
    double real64;
    /* From here on the members are handles, so copying the union copies the pointer and not the
       object. */
    CMPIInstance* inst;
    CMPIObjectPath* ref;
    CMPIString* string;
    CMPIDateTime* dateTime;
    CMPIArray* array;
} CMPIValue;

/* One value; `null` marks a value of the type that is not set. */
typedef struct CMPIData {
    CMPIType type;
    /* To be tested before the value is read, since the type code alone doesn't tell whether a
       value is there. */
    CMPIBoolean null;
    CMPIValue value;
} CMPIData;

typedef struct CMPIContextFT {
    CMPIData (*getEntry)(CMPIContext const*, char const* name, CMPIStatus*);
    /* The type is an argument of its own because the value carries none. The context is const
       although it gains an entry: the struct's two pointers stay the same, and the entries are
       kept behind them. */
    CMPIStatus (*addEntry)(CMPIContext const*, char const* name, CMPIValue const*, CMPIType);
} CMPIContextFT;

/* The pattern of all handles with a table: the caller passes the struct itself as first argument,
   and the function finds its own data through `hdl`, which callers leave alone. */
struct CMPIContext {
    void* hdl;
    CMPIContextFT const* ft;
};

/* One call hands over one object, so a request with three instances calls returnInstance three
   times. Each call has its own status, which can stop the provider early. */
typedef struct CMPIResultFT {
    CMPIStatus (*returnData)(CMPIResult const*, CMPIValue const*, CMPIType);
    CMPIStatus (*returnInstance)(CMPIResult const*, CMPIInstance const*);
    CMPIStatus (*returnObjectPath)(CMPIResult const*, CMPIObjectPath const*);
} CMPIResultFT;

struct CMPIResult {
    void* hdl;
    CMPIResultFT const* ft;
};

/* Functions that return a value or a handle report failure through the trailing status pointer;
   those with nothing else to return give the status itself. prepareAttachThread has neither and
   signals failure with null. */
typedef struct CMPIBrokerFT {
    /* To be called while the request is still running, because the request's context is valid only
       that long. */
    CMPIContext* (*prepareAttachThread)(CMPIBroker const*, CMPIContext const*);
    /* Acts on the calling thread, so the new thread must call it itself, with the prepared
       context. */
    CMPIStatus (*attachThread)(CMPIBroker const*, CMPIContext const*);
    CMPIStatus (*deliverIndication)(CMPIBroker const*, CMPIContext const*, char const* nameSpace,
                                    CMPIInstance const*);
    /* The property list is an array of names that ends with a null pointer; a null list asks for
       all properties. */
    CMPIEnumeration* (*enumerateInstances)(CMPIBroker const*, CMPIContext const*, CMPIObjectPath const*,
                                           char const** properties, CMPIStatus*);
    CMPIInstance* (*getInstance)(CMPIBroker const*, CMPIContext const*, CMPIObjectPath const*,
                                 char const** properties, CMPIStatus*);
    /* The result is the path of the new instance, which may differ from the path passed in. */
    CMPIObjectPath* (*createInstance)(CMPIBroker const*, CMPIContext const*, CMPIObjectPath const*,
                                      CMPIInstance const*, CMPIStatus*);
    /* The method's own return value is the result, while its output arguments go into `out`, which
       the caller creates beforehand. The status tells only whether the call itself worked. */
    CMPIData (*invokeMethod)(CMPIBroker const*, CMPIContext const*, CMPIObjectPath const*, char const* method,
                             CMPIArgs const* in, CMPIArgs* out, CMPIStatus*);
    /* A zero alone can't tell a no from a failed query; the status can. */
    CMPIBoolean (*classPathIsA)(CMPIBroker const*, CMPIObjectPath const*, char const* type, CMPIStatus*);
} CMPIBrokerFT;

struct CMPIBroker {
    void* hdl;
    CMPIBrokerFT const* bft;
};

/* Callers reach a function by its position in the table, so entries can't be reordered or inserted
   in the middle without building both sides anew. */
typedef struct CMPIInstanceMIFT {
    /* `terminating` is set when the object manager itself is shutting down, and not merely
       unloading an idle provider. */
    CMPIStatus (*cleanup)(CMPIInstanceMI*, CMPIContext const*, CMPIBoolean terminating);
    CMPIStatus (*enumerateInstanceNames)(CMPIInstanceMI*, CMPIContext const*, CMPIResult const*,
                                         CMPIObjectPath const*);
    /* The instances go out through the CMPIResult; the returned status says only how the request
       as a whole ended. */
    CMPIStatus (*enumerateInstances)(CMPIInstanceMI*, CMPIContext const*, CMPIResult const*,
                                     CMPIObjectPath const*, char const** properties);
    CMPIStatus (*getInstance)(CMPIInstanceMI*, CMPIContext const*, CMPIResult const*, CMPIObjectPath const*,
                              char const** properties);
    CMPIStatus (*createInstance)(CMPIInstanceMI*, CMPIContext const*, CMPIResult const*,
                                 CMPIObjectPath const*, CMPIInstance const*);
    /* The property list limits the change: properties of the instance that it doesn't name are to
       stay as they are. */
    CMPIStatus (*modifyInstance)(CMPIInstanceMI*, CMPIContext const*, CMPIResult const*,
                                 CMPIObjectPath const*, CMPIInstance const*, char const** properties);
    CMPIStatus (*deleteInstance)(CMPIInstanceMI*, CMPIContext const*, CMPIResult const*,
                                 CMPIObjectPath const*);
    CMPIStatus (*execQuery)(CMPIInstanceMI*, CMPIContext const*, CMPIResult const*, CMPIObjectPath const*,
                            char const* query, char const* language);
} CMPIInstanceMIFT;

struct CMPIInstanceMI {
    void* hdl;
    CMPIInstanceMIFT const* ft;
};

/* The four requests start from the object that the path names. The class and role arguments narrow
   the answer, and a null one doesn't filter. */
typedef struct CMPIAssociationMIFT {
    CMPIStatus (*cleanup)(CMPIAssociationMI*, CMPIContext const*, CMPIBoolean terminating);
    /* `role` names the association's property that refers to the starting object, and `resultRole`
       the one that refers to the object at the other end. */
    CMPIStatus (*associators)(CMPIAssociationMI*, CMPIContext const*, CMPIResult const*,
                              CMPIObjectPath const*, char const* assocClass, char const* resultClass,
                              char const* role, char const* resultRole, char const** properties);
    CMPIStatus (*associatorNames)(CMPIAssociationMI*, CMPIContext const*, CMPIResult const*,
                                  CMPIObjectPath const*, char const* assocClass, char const* resultClass,
                                  char const* role, char const* resultRole);
    /* Returns the association instances themselves, so here `resultClass` filters the
       association's class, and no role of a far end is needed. */
    CMPIStatus (*references)(CMPIAssociationMI*, CMPIContext const*, CMPIResult const*, CMPIObjectPath const*,
                             char const* resultClass, char const* role, char const** properties);
    CMPIStatus (*referenceNames)(CMPIAssociationMI*, CMPIContext const*, CMPIResult const*,
                                 CMPIObjectPath const*, char const* resultClass, char const* role);
} CMPIAssociationMIFT;

struct CMPIAssociationMI {
    void* hdl;
    CMPIAssociationMIFT const* ft;
};

typedef struct CMPIMethodMIFT {
    CMPIStatus (*cleanup)(CMPIMethodMI*, CMPIContext const*, CMPIBoolean terminating);
    /* The method's return value goes through the CMPIResult and its output arguments into `out`. A
       method that ran but reports a failure code of its own still returns CMPI_RC_OK. */
    CMPIStatus (*invokeMethod)(CMPIMethodMI*, CMPIContext const*, CMPIResult const*, CMPIObjectPath const*,
                               char const* method, CMPIArgs const* in, CMPIArgs* out);
} CMPIMethodMIFT;

struct CMPIMethodMI {
    void* hdl;
    CMPIMethodMIFT const* ft;
};

/* A filter is authorised and then activated, and enableIndications and disableIndications switch
   delivery for the provider as a whole. */
typedef struct CMPIIndicationMIFT {
    CMPIStatus (*cleanup)(CMPIIndicationMI*, CMPIContext const*, CMPIBoolean terminating);
    CMPIStatus (*authorizeFilter)(CMPIIndicationMI*, CMPIContext const*, CMPISelectExp const*,
                                  char const* className, CMPIObjectPath const*, char const* owner);
    CMPIStatus (*mustPoll)(CMPIIndicationMI*, CMPIContext const*, CMPISelectExp const*, char const* className,
                           CMPIObjectPath const*);
    /* `firstActivation` marks the first filter for the class, the time to start watching for
       events. */
    CMPIStatus (*activateFilter)(CMPIIndicationMI*, CMPIContext const*, CMPISelectExp const*,
                                 char const* className, CMPIObjectPath const*, CMPIBoolean firstActivation);
    /* `lastActivation` is the counterpart: no filter for the class is left, so watching can stop. */
    CMPIStatus (*deActivateFilter)(CMPIIndicationMI*, CMPIContext const*, CMPISelectExp const*,
                                   char const* className, CMPIObjectPath const*, CMPIBoolean lastActivation);
    CMPIStatus (*enableIndications)(CMPIIndicationMI*, CMPIContext const*);
    CMPIStatus (*disableIndications)(CMPIIndicationMI*, CMPIContext const*);
} CMPIIndicationMIFT;

struct CMPIIndicationMI {
    void* hdl;
    CMPIIndicationMIFT const* ft;
};

#ifdef __cplusplus
}
#endif
