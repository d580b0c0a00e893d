import { Hook } from '../../runtime/hook.ts';

export interface ParamTemplate {
  readonly attribute: string;
  /** For records with a duration. A period then selects all records that overlap with it. */
  readonly endAttribute?: string;
  /** Attribute of accounts. The condition then finds accounts, and `attribute` refers to one of them. */
  readonly ofAccount?: string;
  /** Whether records can meet this condition instead of the one before it. */
  readonly isAlternative?: boolean;
  /** Defaults to "equals". With "containsWords", "Ennis" is in "Old Ground Hotel, Ennis", but not in "Enniscorthy". */
  readonly operator?: string;
  /** If undefined, the value comes from the utterance. */
  readonly defaultValue?: unknown;
}

/** The conditions that correspond to a word in the utterance. */
export interface EntityMapping {
  readonly id?: string;
  readonly params?: readonly ParamTemplate[];
  /** Attributes that all of these records have in common. After "won deals", "in negotiation" is about other deals. */
  readonly commonAttributes?: readonly string[];
  /** False if only the business objects can answer requests with this entity. */
  readonly isElastic?: boolean;
  readonly values?: Readonly<
    Record<
      string,
      {
        readonly params?: readonly ParamTemplate[];
        readonly key?: string;
        /** Attributes that can have the value if the one in `key` is empty. */
        readonly otherKeys?: readonly string[];
        readonly sort?: unknown;
      }
    >
  >;
}

type EntityMappings = Readonly<Record<string, EntityMapping>>;

/** A condition for lists. Doesn't apply if the user has set a condition for this attribute, or for one in `unless`. */
export interface ImpliedCondition extends ParamTemplate {
  readonly unless?: readonly string[];
  /** Date attributes. If the user asks for past dates, the condition doesn't apply. */
  readonly unlessPast?: readonly string[];
  /** True if the condition also applies to records that belong to another one, as in "her tasks". */
  readonly isForRelated?: boolean;
}

interface ResourceEntry {
  /** Conditions for all searches of this type. */
  readonly conditions?: readonly ParamTemplate[];
  /** Conditions that users expect without saying them: "my tasks" are those that are still to be done. */
  readonly impliedConditions?: readonly ImpliedCondition[];
  /** The entry "default" contains the attributes in which to search for free text. */
  readonly entities?: EntityMappings;
  readonly children?: Readonly<Record<string, { readonly entities?: EntityMappings }>>;
}

/** Maps the entities of the assistant service to the attributes of this company's records. */
export interface BotEntityMap {
  readonly entityAttributeMapping: Readonly<Record<string, ResourceEntry>>;
  /** The usual word for a value in an utterance. */
  readonly entityResourceMapping?: Readonly<Record<string, string>>;
  readonly entitySynonyms?: Readonly<Record<string, readonly string[]>>;
  readonly operatorMapping?: Readonly<Record<string, Readonly<Record<string, string>>>>;
  /** Entities that every assistant knows, such as dates, with the members of their values that contain the text. */
  readonly systemEntities?: Readonly<Record<string, readonly string[]>>;
}

const emptyMap: BotEntityMap = { entityAttributeMapping: {} };

export interface BotResourceEntityMappingProvider {
  getBotResourceEntityMapping(): Promise<BotEntityMap>;
}

/** Provided by the application. Loaded with the first question. */
export const entityMappingProvider = new Hook<BotResourceEntityMappingProvider>({
  getBotResourceEntityMapping: async () => emptyMap,
});

export const loadEntityMap = (): Promise<BotEntityMap> => entityMappingProvider.current.getBotResourceEntityMapping();

export const isSystemEntity = (entity: string, map: BotEntityMap | undefined): boolean =>
  map?.systemEntities?.[entity] !== undefined;

export const getSystemEntityValueSetMapping = (map: BotEntityMap, entity: string): readonly string[] =>
  map.systemEntities?.[entity] ?? [];

export const getEntityMapping = (entity: string, resource: string, map: BotEntityMap): EntityMapping | undefined =>
  map.entityAttributeMapping[resource]?.entities?.[entity];

export const getChildEntityMapping = (
  entity: string,
  resource: string,
  map: BotEntityMap,
  child: string | undefined,
): EntityMapping | undefined =>
  child === undefined ? undefined : map.entityAttributeMapping[resource]?.children?.[child]?.entities?.[entity];

/** Returns the mapping for the child collection, if there is one, or for the type itself. */
export const findEntityMapping = (
  entity: string,
  resource: string,
  map: BotEntityMap,
  child?: string,
): EntityMapping | undefined =>
  getChildEntityMapping(entity, resource, map, child) ?? getEntityMapping(entity, resource, map);
