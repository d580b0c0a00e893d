import { Assistant, type Utterance } from './assistant.ts';
import { Records, type ResourceSeed } from './records.ts';
import type { JsonObject } from './route.ts';
import type { EntitySeed } from './services/search/entitySeed.ts';
import { SignIns } from './signIns.ts';

export interface User {
  readonly name: string;
  readonly password: string;
  /** What the app is told of the user, beside the name. */
  readonly settings?: JsonObject;
  readonly permissions?: readonly string[];
  /** Rights that the user lacks, such as "accounts.create". */
  readonly lacks?: readonly string[];
}

/** Something that the app fetches only when it has another version of it. */
export interface Versioned<Content> {
  readonly version: string;
  readonly content: Content;
}

/** Texts of a company's own, by language and key. */
export type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

/** What the app downloads about itself. */
export interface AppContent {
  readonly definition?: JsonObject;
  /** The compatibility expressions of the clients that can use the definition: all clients when missing. */
  readonly usableBy?: readonly string[];
  readonly settings?: JsonObject;
  /** The name of the trial that this content belongs to. */
  readonly sandbox?: string;
  readonly scripts?: Versioned<JsonObject>;
  readonly translations?: Versioned<Texts>;
  readonly botTranslations?: Versioned<Texts>;
}

/** A table of figures over the records of a resource. */
export interface ReportSeed {
  /** Its place in the catalogue. */
  readonly path: string;
  readonly resource: string;
  /** What formulas call the resource. */
  readonly table: string;
  /** By attribute, the value of the records that count. */
  readonly only?: Readonly<Record<string, string>> | undefined;
  /** Records are grouped by those without a metric. */
  readonly columns: readonly {
    readonly attribute: string;
    readonly heading: string;
    readonly metric?: 'sum' | 'count' | undefined;
    readonly meanings?: Readonly<Record<string, string>> | undefined;
  }[];
}

/** All that a server knows when it starts. */
export interface Seed {
  readonly users: readonly User[];
  /** By the name that stands in the records' addresses. */
  readonly resources: Readonly<Record<string, ResourceSeed>>;
  readonly app?: AppContent;
  /** What the search service indexes. */
  readonly searchEntities?: readonly EntitySeed[];
  readonly reports?: readonly ReportSeed[];
  /** What the assistant understands. */
  readonly assistant?: readonly Utterance[];
}

/** What one running server knows. It changes nothing of its seed. */
export class State {
  readonly users: ReadonlyMap<string, User>;
  readonly resources: ReadonlyMap<string, Records>;
  readonly searchEntities: readonly EntitySeed[];
  readonly reports: readonly ReportSeed[];
  readonly signIns = new SignIns();
  readonly assistant: Assistant;
  /** By the user's name, each as "type/key". */
  readonly favorites = new Map<string, Set<string>>();
  app: AppContent;

  constructor({ users, resources, app = {}, searchEntities = [], reports = [], assistant = [] }: Seed) {
    this.users = new Map(users.map((user) => [user.name, user]));
    const find = (name: string) => this.resources.get(name);
    this.resources = new Map(Object.entries(resources).map(([name, seed]) => [name, new Records(seed, find)]));
    this.app = app;
    this.searchEntities = searchEntities;
    this.reports = reports;
    this.assistant = new Assistant(assistant);
  }
}
