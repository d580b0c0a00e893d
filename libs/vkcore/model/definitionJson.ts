/**
 * The type library of the application definition, as sent by the server or packaged with the app.
 *
 * `resources` describes what the CRM server offers: attributes, child collections, links and actions. `types` describes
 * how the app uses it: keys, labels and shapes (the fields and queries of one view). With `aliases`, several types can
 * share a resource: tasks and appointments are both activities.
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
 * URLs can contain `${host}` and `${port}`, which the request handler replaces with the session's server.
 */
export interface TypeLibraryJson {
  /** By name. Aliases have no resource of their own. */
  readonly resources: Readonly<Record<string, ResourceJson>>;
  readonly types: readonly TypeEntryJson[];
  readonly aliases?: readonly AliasJson[];
}

export interface TypeEntryJson {
  readonly type: TypeJson;
}

/**
 * Defines a separate type, with the resource name `alternateName`, for records of the resource `name` that match all
 * criteria.
 */
export interface AliasJson {
  readonly name: string;
  readonly alternateName: string;
  readonly criteria: readonly { readonly attribute: string; readonly value: string }[];
}

/** A resource as described by the server, or a child collection of one. */
export interface ResourceJson {
  /** URL of the collection. Child collections have none, since they are reached through their parent record. */
  readonly endpoint?: string;
  readonly label?: string;
  readonly labelSingular?: string;
  readonly attributes: readonly AttributeJson[];
  readonly children?: Readonly<Record<string, ResourceJson>>;
  readonly collection?: {
    /** Without actions, new items of a child collection are never sent. */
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
  /** True if the assistant asks for the value even when there already is one. */
  readonly mandatoryInConversation?: boolean;
  /** Default: true. */
  readonly updatable?: boolean;
  /** An expression on the record that must be true for the value to be sent. */
  readonly updatableExpression?: string;
  /** Default: true. */
  readonly nullable?: boolean;
  readonly defaultValue?: AttributeValue;
  /** Overrides `defaultValue` for new records. */
  readonly clientDefaultValue?: AttributeValue;
  /** True if the server calculates a value when none is sent. */
  readonly hasDefaultValueExpression?: boolean;
  readonly lov?: LovJson;
  readonly properties?: AttributePropertiesJson;
}

export type AttributeValue = string | number | boolean;

/** The server's own properties of an attribute. Only those that the app reads are listed. */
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
  /** Number of lines of a text field. */
  readonly DISPLAYHEIGHT?: string;
  /**
   * `primaryFlag` and `ownerFlag` are "true" for attributes of a child collection that mark one item as primary or as
   * owner.
   */
  readonly primaryFlag?: string;
  readonly ownerFlag?: string;
  /** `primaryField` and `ownerField` are "true" for attributes of the parent that repeat a value of that item. */
  readonly primaryField?: string;
  readonly ownerField?: string;
}

/** A list of values. `childRef` and `childRefForCreate` are names of the resource's links with the `rel` "lov". */
export interface LovJson {
  /** For servers with a REST framework newer than version 6. */
  readonly childRef?: string;
  /** For older servers. */
  readonly childRefForCreate?: string;
  /**
   * Maps attributes of the chosen item to attributes of the record. The first `source` is the attribute with the item's
   * code.
   */
  readonly attributeMap?: readonly { readonly source: string; readonly target: string }[];
  /** The first one is the text that users read. */
  readonly displayAttributes?: readonly string[];
  readonly lovResourcePath?: readonly { readonly resource: string; readonly filter?: string }[];
}

/** An action called "get", "create", "update", "delete" or "upsert", or one of the server's own. */
export interface ActionJson {
  readonly name: string;
  readonly method?: string;
  readonly requestType?: readonly string[];
  readonly responseType?: readonly string[];
  readonly resultType?: string;
  readonly parameters?: readonly unknown[];
  /** A header to send, as "name=value". */
  readonly header?: string;
  /** Default: the endpoint of the resource. */
  readonly endpoint?: string;
}

export interface LinkJson {
  /**
   * "lov" for a list of values. If the list depends on an attribute, the URL contains its name as a placeholder:
   * {Name}.
   */
  readonly rel: string;
  readonly href: string;
  readonly name?: string;
  readonly kind?: string;
  readonly properties?: Readonly<Record<string, unknown>>;
}

/** In the server's descriptions, the finder "PrimaryKey" contains the name of the key. */
export interface FinderJson {
  readonly name: string;
  readonly attributes?: readonly { readonly name: string }[];
}

export interface TypeJson {
  readonly id: string;
  /** Name of this type in the rest of the app, such as "accounts" or "tasks". */
  readonly resourceName: string;
  readonly label?: string;
  readonly labelSingular?: string;
  readonly connectionName?: string;
  /** True for types that are created at run time from a server's description. */
  readonly dynamicType?: boolean;
  readonly keys: KeysJson;
  /** Differences of this type from the attributes of its resource. */
  readonly attributeOverrides?: AttributeOverridesJson;
  readonly displayAttributes?: readonly DisplayAttributeJson[];
  /** The attributes that a text search uses: the name in the search service, and the attribute's name if it differs. */
  readonly elasticAttributes?: readonly SearchAttributeJson[];
  readonly relationships?: readonly RelationshipJson[];
  /** Name of the child collection with the attachments. */
  readonly attachmentTypeName?: string;
  /** True if opened records of this type don't count as used, and don't appear among the recent records. */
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
  /** The first "primary" attribute with a value is the record's title. */
  readonly importance?: 'primary' | 'secondary';
  readonly prefix?: string;
  readonly suffix?: string;
  readonly displayType?: string;
}

export interface SearchAttributeJson {
  readonly id: string;
  readonly pqeRestAttributeName?: string;
}

/** Defines which records of another type, `name`, belong to a record of this type. */
export interface RelationshipJson {
  readonly name: string;
  /** An attribute of this type, or "collection.attribute" for one of a child collection. */
  readonly sourceKey: string;
  /** The other type's query parameter or attribute. */
  readonly targetKey: string;
  readonly type?: string;
}

/** The fields and queries of one view of a type. */
export interface ShapeJson {
  /** Unique in the library. Stored with queued writes. */
  readonly id: string;
  readonly viewType: ShapeView;
  readonly fields: readonly FieldJson[];
  readonly children?: readonly ChildShapeJson[];
  readonly queries?: readonly QueryJson[];
  readonly orderBy?: readonly SortCriterionJson[];
}

/** Types without an "edit" shape use their "detail" shape. */
export type ShapeView = 'list' | 'detail' | 'edit';

export interface FieldJson {
  readonly id: string;
}

export interface ChildShapeJson {
  /** Name of the child collection. */
  readonly id: string;
  readonly viewType?: ShapeView;
  readonly fields: readonly FieldJson[];
}

/** A query by example ("qbe") runs on the server and in the local database, a finder only on the server. */
export type QueryJson =
  | { readonly id: string; readonly type: 'qbe'; readonly params?: readonly QueryParamJson[] }
  | {
      readonly id: string;
      readonly type: 'finder';
      readonly finder: string;
      readonly params?: readonly QueryParamJson[];
    };

export interface QueryParamJson {
  /** The attribute, or the variable of the finder. */
  readonly id: string;
  readonly operator?: QueryOperator;
  /** Used when the caller passes no value. Can be a date token such as "[$sysdate-7]". */
  readonly value?: AttributeValue;
  /** How the parameter is joined to the previous ones. Default: "and". */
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
  /** The value has the form "from::to". */
  | 'between'
  /** The value is a list, separated by commas. */
  | 'in'
  | 'is'
  | 'isnot';

export interface SortCriterionJson {
  readonly id: string;
  readonly columnName: string;
  /** The text that users read if the column's attribute has no label. */
  readonly name?: string;
  readonly sortOrder?: 'asc' | 'desc';
}
