/*
 * Turns the JSON of one type into an object with readable names for the members the client uses.
 * The constructor does all the work: it renames the known members and copies the others under
 * their own names. The methods only read the result.
 */
import type { GQLProperties, GQLProperty, GQLSavedSearch, GQLTypeJson } from './describeJson.ts';

/** A resource as described by the GraphQL service. Members that aren't declared here keep the service's names. */
export class GQLTypeDefinition {
  static readonly SAVED_SEARCH_KEY = 'x-savedSearches';
  static readonly LOV_TYPE = 'choice';
  /**
   * Names the field whose value limits the choices of this one, as Country does for Region.
   */
  static readonly PARENT_CHOICE_LIST = 'x-parentChoiceList';
  /**
   * Has one entry for each choice of the parent field, with positions in this field's own list. In
   * [[0], [2, 1]], the parent's second choice allows the third and second choice here.
   */
  static readonly LOV_CHOICE_MAPPING = 'x-choiceListMapping';
  static readonly LOV_KEY = 'enum';

  readonly label: string | undefined;
  readonly labelSingular: string | undefined;
  readonly required: readonly string[] | undefined;
  readonly properties: GQLProperties | undefined;
  readonly type: string | undefined;
  readonly savedSearches: readonly GQLSavedSearch[] | undefined;
  readonly gqlTypeName: string | undefined;
  readonly primaryKey: string | undefined;
  readonly restResourceName: string | undefined;
  readonly alternateKeys: readonly string[] | undefined;

  constructor(
    readonly resourceName: string,
    json: GQLTypeJson,
  ) {
    const {
      title,
      'x-titlePlural': plural,
      'x-savedSearches': savedSearches,
      'x-gqlTypeName': gqlTypeName,
      'x-primaryKey': primaryKey,
      'x-restResourceName': restResourceName,
      'x-alternateKeys': alternateKeys,
      required,
      properties,
      type,
      ...otherMembers
    } = json;
    // Uses the title for an empty plural too, which the ?? operator would keep.
    this.label = plural || title;
    this.labelSingular = title;
    this.required = required;
    this.properties = properties;
    this.type = type;
    this.savedSearches = savedSearches;
    this.gqlTypeName = gqlTypeName;
    this.primaryKey = primaryKey;
    this.restResourceName = restResourceName;
    this.alternateKeys = alternateKeys;
    // Copies members such as x-icon, but skips names that already exist on the object or its
    // prototype. A member called getType or label therefore can't replace the method or the value
    // set above.
    Object.assign(this, Object.fromEntries(Object.entries(otherMembers).filter(([name]) => !(name in this))));
  }

  getResourceName(): string {
    return this.resourceName;
  }

  getRequired(): readonly string[] | undefined {
    return this.required;
  }

  isRequired(name: string): boolean {
    // Without a list of required names, no property counts as required.
    return this.required?.includes(name) ?? false;
  }

  getProperties(): GQLProperties | undefined {
    return this.properties;
  }

  getProperty(name: string): GQLProperty | undefined {
    // Gives undefined for an unknown name as well as for a type without properties.
    return this.properties?.[name];
  }

  getType(): string | undefined {
    return this.type;
  }

  getSavedSearch(): readonly GQLSavedSearch[] | undefined {
    return this.savedSearches;
  }

  getPrimaryKey(): string | undefined {
    return this.primaryKey;
  }
}
