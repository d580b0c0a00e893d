/**
 * The type library of the application definition, in the form in which the server delivers it and the app packages it.
 *
 * `resources` says what the CRM server offers: attributes, child collections, links and actions. `types` says what the
 * app makes of it: keys, labels, shapes (the fields and queries of one view). `aliases` lets several types stand on one
 * resource: tasks and appointments are both activities.
 *
 *     typeLib: {
 *       resources: {
 *         accounts: {
 *           endpoint: 'https://${host}:${port}/crmRestApi/resources/latest/accounts',
 *           attributes: [
 *             { name: 'PartyId', type: 'integer', label: 'Id', updatable: false },
 *             { name: 'Name', type: 'string', label: 'Name', mandatory: true },
 *             { name: 'Status', type: 'string', label: 'Status', lov: { childRef: 'StatusLOV', ... } },
 *           ],
 *           item: { links: [{ rel: 'lov', name: 'StatusLOV', href: 'https://${host}:${port}/...' }] },
 *           children: { Note: { label: 'Notes', attributes: [...], collection: { actions: [{ name: 'create' }] } } },
 *         },
 *       },
 *       types: [
 *         {
 *           type: {
 *             id: 'Account',
 *             resourceName: 'accounts',
 *             label: 'Accounts',
 *             labelSingular: 'Account',
 *             keys: { primaryKey: 'PartyId', children: [{ id: 'Note', primaryKey: 'NoteId' }] },
 *             shapes: [
 *               {
 *                 id: 'AccountMaster',
 *                 viewType: 'list',
 *                 fields: [{ id: 'PartyId' }, { id: 'Name' }],
 *                 queries: [{ id: 'simpleSearch', type: 'qbe', params: [{ id: 'Name', operator: 'contains' }] }],
 *                 orderBy: [{ id: 'default', columnName: 'Name' }],
 *               },
 *             ],
 *           },
 *         },
 *       ],
 *     }
 *
 * Addresses may hold `${host}` and `${port}`; the request handler puts the session's server there.
 */
export interface TypeLibraryJson {
  /** By name. An alias has none of its own. */
  readonly resources: Readonly<Record<string, ResourceJson>>;
  readonly types: readonly TypeEntryJson[];
  readonly aliases?: readonly AliasJson[];
}

export interface TypeEntryJson {
  readonly type: TypeJson;
}

/** The records of the resource `name` that meet all criteria are the type with the resource name `alternateName`. */
export interface AliasJson {
  readonly name: string;
  readonly alternateName: string;
  readonly criteria: readonly { readonly attribute: string; readonly value: string }[];
}

/** A resource as the server describes it, or a child collection of one. */
export interface ResourceJson {
  /** Of the collection. A child collection is reached through its parent record and has none. */
  readonly endpoint?: string;
  readonly label?: string;
  readonly labelSingular?: string;
  readonly attributes: readonly AttributeJson[];
  readonly children?: Readonly<Record<string, ResourceJson>>;
  readonly collection?: {
    /** Without actions, items that were added to a child collection are never sent. */
    readonly actions?: readonly ActionJson[];
    readonly links?: readonly LinkJson[];
    readonly finders?: readonly FinderJson[];
  };
  readonly item?: {
    readonly actions?: readonly ActionJson[];
    readonly links?: readonly LinkJson[];
  };
}

export type AttributeTypeName = 'string' | 'integer' | 'number' | 'boolean' | 'date' | 'datetime' | 'attachment';

export interface AttributeJson {
  readonly name: string;
  readonly type: AttributeTypeName;
  readonly label?: string;
  readonly mandatory?: boolean;
  /** The assistant asks for it even when it has a value. */
  readonly mandatoryInConversation?: boolean;
  /** True when left out. */
  readonly updatable?: boolean;
  /** An expression on the record that must hold for a value to be sent. */
  readonly updatableExpression?: string;
  /** True when left out. */
  readonly nullable?: boolean;
  readonly defaultValue?: AttributeValue;
  /** Wins over `defaultValue` on new records. */
  readonly clientDefaultValue?: AttributeValue;
  /** The server works out a value of its own when none is sent. */
  readonly hasDefaultValueExpression?: boolean;
  readonly lov?: LovJson;
  readonly properties?: AttributePropertiesJson;
}

export type AttributeValue = string | number | boolean;

/** The server's own facts of an attribute; these are the ones that somebody reads. */
export interface AttributePropertiesJson {
  /** Names of the attributes whose values this one depends on, separated by commas. */
  readonly Dependencies?: string;
  /** The attribute whose value selects this one's list of values. */
  readonly CascadingParentChoiceList?: string;
  readonly copyOf?: string;
  /** "Currency", "Percentage", "Checkbox", "Clob" ... */
  readonly AttributeType?: string;
  readonly IsMultiselectPicklist?: string;
  readonly DefaultQueryValue?: string;
  /** Lines of a text field. */
  readonly DISPLAYHEIGHT?: string;
  /** This and the next: "true" for the attribute of a child collection that marks one of its items. */
  readonly primaryFlag?: string;
  readonly ownerFlag?: string;
  /** This and the next: "true" for the attribute that the parent repeats of the item that is marked so. */
  readonly primaryField?: string;
  readonly ownerField?: string;
}

/** A list of values. Its refs name links of the resource whose `rel` is "lov". */
export interface LovJson {
  /** For servers with a REST framework above version 6. */
  readonly childRef?: string;
  /** For older servers. */
  readonly childRefForCreate?: string;
  /** From attributes of the chosen item to attributes of the record. The first source is the code. */
  readonly attributeMap?: readonly { readonly source: string; readonly target: string }[];
  /** The first one is the meaning that people read. */
  readonly displayAttributes?: readonly string[];
  readonly lovResourcePath?: readonly { readonly resource: string; readonly filter?: string }[];
}

/** "get", "create", "update", "delete", "upsert" or an action of the server's own. */
export interface ActionJson {
  readonly name: string;
  readonly method?: string;
  readonly requestType?: readonly string[];
  readonly responseType?: readonly string[];
  readonly resultType?: string;
  readonly parameters?: readonly unknown[];
  /** "name=value", sent as a header. */
  readonly header?: string;
  /** The resource's when left out. */
  readonly endpoint?: string;
}

export interface LinkJson {
  /** "lov" for a list of values. One that depends on an attribute has that one's value as {Name} in its address. */
  readonly rel: string;
  readonly href: string;
  readonly name?: string;
  readonly kind?: string;
  readonly properties?: Readonly<Record<string, unknown>>;
}

/** Server descriptions name their key by the finder "PrimaryKey". */
export interface FinderJson {
  readonly name: string;
  readonly attributes?: readonly { readonly name: string }[];
}

export interface TypeJson {
  readonly id: string;
  /** What the rest of the app calls this type: "accounts", "tasks". */
  readonly resourceName: string;
  readonly label?: string;
  readonly labelSingular?: string;
  readonly connectionName?: string;
  /** Made from a server's description at run time. */
  readonly dynamicType?: boolean;
  readonly keys: KeysJson;
  /** What this type says differently of the resource's attributes. */
  readonly attributeOverrides?: AttributeOverridesJson;
  readonly displayAttributes?: readonly DisplayAttributeJson[];
  /** What a text search looks at: the name on the search service, and the attribute's when it differs. */
  readonly elasticAttributes?: readonly SearchAttributeJson[];
  readonly relationships?: readonly RelationshipJson[];
  /** The child collection that holds attachments. */
  readonly attachmentTypeName?: string;
  /** Reading a record of this type does not count as use. */
  readonly ignoreSmartAccess?: boolean;
  readonly shapes: readonly ShapeJson[];
}

export interface KeysJson {
  readonly primaryKey: string;
  readonly alternateKey?: string;
  readonly children?: readonly { readonly id: string; readonly primaryKey: string }[];
}

export interface AttributeOverridesJson {
  readonly attributes?: readonly AttributeOverrideJson[];
  readonly children?: readonly { readonly id: string; readonly attributes?: readonly AttributeOverrideJson[] }[];
}

export type AttributeOverrideJson = Pick<AttributeJson, 'name'> & Partial<AttributeJson>;

export interface DisplayAttributeJson {
  readonly id: string;
  /** The first "primary" one with a value is a record's title. */
  readonly importance?: 'primary' | 'secondary';
  readonly prefix?: string;
  readonly suffix?: string;
  readonly displayType?: string;
}

export interface SearchAttributeJson {
  readonly id: string;
  readonly pqeRestAttributeName?: string;
}

/** How records of another type, `name`, belong to a record of this one. */
export interface RelationshipJson {
  readonly name: string;
  /** An attribute of this type, or "collection.attribute" of a child collection. */
  readonly sourceKey: string;
  /** The query parameter, or attribute, of the other type. */
  readonly targetKey: string;
  readonly type?: string;
}

/** The fields and queries of one view of a type. */
export interface ShapeJson {
  /** Unique in the library, and kept with queued writes. */
  readonly id: string;
  readonly viewType: ShapeView;
  readonly fields: readonly FieldJson[];
  readonly children?: readonly ChildShapeJson[];
  readonly queries?: readonly QueryJson[];
  readonly orderBy?: readonly SortCriterionJson[];
}

/** Without a shape for "edit", the one for "detail" serves. */
export type ShapeView = 'list' | 'detail' | 'edit';

export interface FieldJson {
  readonly id: string;
}

export interface ChildShapeJson {
  /** The child collection's name. */
  readonly id: string;
  readonly viewType?: ShapeView;
  readonly fields: readonly FieldJson[];
}

/** A query by example runs on the server and on the local database, a finder only on the server. */
export type QueryJson =
  | { readonly id: string; readonly type: 'qbe'; readonly params?: readonly QueryParamJson[] }
  | {
      readonly id: string;
      readonly type: 'finder';
      readonly finder: string;
      readonly params?: readonly QueryParamJson[];
    };

export interface QueryParamJson {
  /** The attribute, or the finder's variable. */
  readonly id: string;
  readonly operator?: QueryOperator;
  /** Taken when the caller passes none. May be a date token such as "[$sysdate-7]". */
  readonly value?: AttributeValue;
  /** How it is joined to the parameters before it; "and" when left out. */
  readonly conjunction?: 'and' | 'or';
}

export type QueryOperator =
  | 'equals'
  | 'notequals'
  | 'like'
  | 'startswith'
  | 'contains'
  | 'notnull'
  | 'gt'
  | 'lt'
  | 'gte'
  | 'lte'
  /** "from::to" */
  | 'between'
  /** Values separated by commas. */
  | 'in'
  | 'is'
  | 'isnot';

export interface SortCriterionJson {
  readonly id: string;
  readonly columnName: string;
  /** What people read when the column's attribute has no label. */
  readonly name?: string;
  readonly sortOrder?: 'asc' | 'desc';
}
