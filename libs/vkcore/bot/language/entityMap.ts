import { Hook } from '../../runtime/hook.ts';

export interface ParamTemplate {
  readonly attribute: string;
  /** "equals" when left out. */
  readonly operator?: string;
  /** Without it the value comes from the utterance. */
  readonly defaultValue?: unknown;
}

/** The conditions that a word of the user stands for. */
export interface EntityMapping {
  readonly id?: string;
  readonly params?: readonly ParamTemplate[];
  /** False for what only the business objects can answer. */
  readonly isElastic?: boolean;
  readonly values?: Readonly<
    Record<string, { readonly params?: readonly ParamTemplate[]; readonly key?: string; readonly sort?: unknown }>
  >;
}

type EntityMappings = Readonly<Record<string, EntityMapping>>;

interface ResourceEntry {
  /** Under "default" stand the attributes in which free text is looked for. */
  readonly entities?: EntityMappings;
  readonly children?: Readonly<Record<string, { readonly entities?: EntityMappings }>>;
}

/** What the entities of the assistant service mean for the records of this company. */
export interface BotEntityMap {
  readonly entityAttributeMapping: Readonly<Record<string, ResourceEntry>>;
  /** The word that stands for a value in an utterance. */
  readonly entityResourceMapping?: Readonly<Record<string, string>>;
  readonly entitySynonyms?: Readonly<Record<string, readonly string[]>>;
  readonly operatorMapping?: Readonly<Record<string, Readonly<Record<string, string>>>>;
  /** What every assistant knows, such as dates, with the members of their values that hold the text. */
  readonly systemEntities?: Readonly<Record<string, readonly string[]>>;
}

const empty: BotEntityMap = { entityAttributeMapping: {} };

export interface BotResourceEntityMappingProvider {
  getBotResourceEntityMapping(): Promise<BotEntityMap>;
}

/** The app brings the map along. It loads with the first question. */
export const entityMappingProvider = new Hook<BotResourceEntityMappingProvider>({
  getBotResourceEntityMapping: async () => empty,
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

/** Of the child, where one is asked about, else of the type itself. */
export const findEntityMapping = (
  entity: string,
  resource: string,
  map: BotEntityMap,
  child?: string,
): EntityMapping | undefined =>
  getChildEntityMapping(entity, resource, map, child) ?? getEntityMapping(entity, resource, map);
