import { Assistant, type Utterance } from './assistant.ts';
import { collectNames } from './language/values/names.ts';
import { Records, type ResourceSeed } from './records.ts';
import type { JsonObject } from './route.ts';
import type { EntitySeed } from './services/search/entitySeed.ts';
import { SignIns } from './signIns.ts';

export interface User {
  readonly name: string;
  readonly password: string;
  /** Data about the user that the app gets in addition to the name. */
  readonly settings?: JsonObject;
  readonly permissions?: readonly string[];
  /** Rights that the user lacks, such as "accounts.create". */
  readonly missingPrivileges?: readonly string[];
}

/** Content that the app downloads again only if the version has changed. */
export interface Versioned<Content> {
  readonly version: string;
  readonly content: Content;
}

/** A company's own texts, by language and key. */
export type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

/** Content that the app downloads: its definition, settings, scripts and texts. */
export interface AppContent {
  readonly definition?: JsonObject;
  /** Compatibility expressions of the clients that support the definition. Undefined if all clients support it. */
  readonly usableBy?: readonly string[];
  readonly settings?: JsonObject;
  /** Name of the trial that this content belongs to. */
  readonly sandbox?: string;
  readonly scripts?: Versioned<JsonObject>;
  readonly translations?: Versioned<Texts>;
  readonly botTranslations?: Versioned<Texts>;
}

/** A table of figures about the records of a resource. */
export interface ReportSeed {
  /** Path in the report catalog. */
  readonly path: string;
  readonly resource: string;
  /** Name of the resource in formulas. */
  readonly table: string;
  /** Values that a record must have to be included, by attribute. */
  readonly requiredValues?: Readonly<Record<string, string>> | undefined;
  /** Records are grouped by the columns without a metric. */
  readonly columns: readonly {
    readonly attribute: string;
    readonly heading: string;
    /** "sum" adds amounts of money, in the company's currency. */
    readonly metric?: 'sum' | 'count' | undefined;
    readonly meanings?: Readonly<Record<string, string>> | undefined;
  }[];
}

/** All data that a server starts with. */
export interface Seed {
  readonly users: readonly User[];
  /** By the name in the records' URLs. */
  readonly resources: Readonly<Record<string, ResourceSeed>>;
  readonly app?: AppContent;
  /** Types that the search service indexes. */
  readonly searchEntities?: readonly EntitySeed[];
  readonly reports?: readonly ReportSeed[];
  /** Utterances that the assistant understands. */
  readonly assistant?: readonly Utterance[];
}

/** The data of one running server. It never changes its seed. */
export class State {
  readonly users: ReadonlyMap<string, User>;
  readonly resources: ReadonlyMap<string, Records>;
  readonly searchEntities: readonly EntitySeed[];
  readonly reports: readonly ReportSeed[];
  readonly signIns = new SignIns();
  readonly assistant: Assistant;
  /** By user name. Each favorite is stored as "type/key". */
  readonly favorites = new Map<string, Set<string>>();
  /** Towns of the app's map, once the geocoder has read them. */
  mapTowns: Promise<readonly JsonObject[]> | undefined;
  app: AppContent;

  /** `site` is the folder of the built app. */
  constructor(
    { users, resources, app = {}, searchEntities = [], reports = [], assistant = [] }: Seed,
    readonly site?: string,
  ) {
    this.users = new Map(users.map((user) => [user.name, user]));
    const find = (name: string) => this.resources.get(name);
    this.resources = new Map(Object.entries(resources).map(([name, seed]) => [name, new Records(seed, find)]));
    this.app = app;
    this.searchEntities = searchEntities;
    this.reports = reports;
    this.assistant = new Assistant(assistant, () => collectNames((resource) => find(resource)?.all ?? []));
  }
}
