import type { TypeLibraryJson } from '../model/definitionJson.ts';
import type { HomePageCardSetting } from './appSettings.ts';

/** An object type, or an address of the web, that users find in the navigator. */
export interface FeatureDefinition {
  readonly id: string;
  readonly name: string;
  /** The resource name of a type of the library. */
  readonly featureRestResource: string;
  readonly icon?: string;
  /** True when left out. */
  readonly active?: boolean;
  readonly assignedRoles?: readonly string[];
  /** True when left out. */
  readonly showOnNavigator?: boolean;
  /** The app takes it back from features that the user does not get. */
  enableGlobalSearch?: boolean;
  /** Whether the assistant works with it. */
  readonly enableBot?: boolean;
  readonly isWebLinkFeature?: boolean;
  readonly link?: string;
  /** Layouts of the screens, and of the child collections inside them. */
  readonly views?: readonly unknown[];
  readonly children?: readonly unknown[];
}

/** Something that screens can do with a record. */
export interface ActionDefinition {
  readonly id: string;
  readonly iconId?: string;
  readonly labelId?: string;
  readonly value?: string;
  readonly context?: unknown;
}

/** Of several layouts, those that are active and meant for the user apply. */
export interface Layout {
  readonly active?: boolean;
}

export interface HomePageLayout extends Layout {
  /** An empty or missing list means everybody. */
  readonly assignedRoles?: readonly string[];
  readonly cards?: readonly HomePageCardSetting[];
}

export interface BIReportLayout extends Layout {
  readonly assignedRoles?: readonly string[];
  readonly assignedRegion?: readonly string[];
  readonly reportConfigs?: readonly unknown[];
}

interface Layouts<Kind extends Layout> {
  readonly layouts?: readonly Kind[];
}

/** Records that are read ahead for times without a server. */
interface PrimedRecords {
  /** The resource name of a type of the library. */
  readonly name: string;
  /** Ids of the type's shapes for details and for lists. Its usual ones when left out. */
  readonly canonicalShapeName?: string;
  readonly alternateShapeName?: string;
  readonly relatedEntities?: readonly RelatedTraversalEntity[];
}

export interface TraversalEntity extends PrimedRecords {
  /** Id of an order of the shapes. */
  readonly orderBy?: string;
  /** Whether the type's usual list is read beside its saved searches. */
  readonly prepareForPicker?: boolean;
}

/** The records that belong to each record of the entity above. */
export interface RelatedTraversalEntity extends PrimedRecords {
  /** The attribute of the record above whose value the query is asked with. */
  readonly parentId?: string;
  /** Id of a query of either shape. */
  readonly query?: string;
}

/** The document that the whole app is driven from: packaged with the app, or delivered by the server. */
export interface ApplicationDefinition {
  readonly applicationId: string;
  readonly applicationName?: string;
  readonly applicationVersion: string;
  /** Which versions of the app can work with it. */
  readonly versionCompatibilityExpression?: string;
  readonly typeLib: TypeLibraryJson;
  readonly settings?: {
    /** Whether the app may start without a server. */
    readonly offlineSettings?: { readonly readEnabled?: boolean };
    /** Whether users can mark records as favourites. */
    readonly favoritesEnabled?: boolean;
    readonly traversal?: { readonly entities?: readonly TraversalEntity[] };
  };
  readonly connections?: {
    /** Rights that the app asks the server about, as "accounts.create". What is not listed here needs no right. */
    readonly privileges?: readonly string[];
  };
  readonly features?: readonly FeatureDefinition[];
  readonly actions?: readonly ActionDefinition[];
  readonly homePageCards?: Layouts<HomePageLayout>;
  readonly biReports?: Layouts<BIReportLayout>;
  readonly sharePage?: { readonly meeting?: Layouts<Layout>; readonly email?: Layouts<Layout> };
  /** The attributes that hold a related record's key and name, by resource. */
  readonly entityFieldMapping?: Readonly<Record<string, { readonly id: string; readonly name: string }>>;
}
