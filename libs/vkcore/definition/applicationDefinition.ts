import type { TypeLibraryJson } from '../model/definitionJson.ts';
import type { HomePageCardSetting } from './appSettings.ts';

/** An object type or a web link that users find in the navigator. */
export interface FeatureDefinition {
  readonly id: string;
  readonly name: string;
  /** The resource name of a type of the library. */
  readonly featureRestResource: string;
  readonly icon?: string;
  /** Default: true. */
  readonly active?: boolean;
  readonly assignedRoles?: readonly string[];
  /** Default: true. */
  readonly showOnNavigator?: boolean;
  /** The app turns this off for features that aren't available to the user. */
  enableGlobalSearch?: boolean;
  /** True if the assistant supports it. */
  readonly enableBot?: boolean;
  readonly isWebLinkFeature?: boolean;
  readonly link?: string;
  /** Layouts of the screens, and of the child collections inside them. */
  readonly views?: readonly unknown[];
  readonly children?: readonly unknown[];
}

/** An action that screens offer for a record. */
export interface ActionDefinition {
  readonly id: string;
  readonly iconId?: string;
  readonly labelId?: string;
  readonly value?: string;
  readonly context?: unknown;
}

/** If there are several layouts, those that are active and assigned to the user apply. */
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

/** Records that are read in advance for offline use. */
interface PrimedRecords {
  /** The resource name of a type of the library. */
  readonly name: string;
  /** Ids of the type's shapes for details and lists. Default: the type's own shapes for these views. */
  readonly canonicalShapeName?: string;
  readonly alternateShapeName?: string;
  readonly relatedEntities?: readonly RelatedTraversalEntity[];
}

export interface TraversalEntity extends PrimedRecords {
  /** Id of a sort order of the shapes. */
  readonly orderBy?: string;
  /** True to read the type's default list in addition to its saved searches. */
  readonly prepareForPicker?: boolean;
  /** Saved search that the type's list opens with, if it isn't the default one. */
  readonly savedSearchId?: string;
}

/** The records that belong to each record of the parent entity. */
export interface RelatedTraversalEntity extends PrimedRecords {
  /** Attribute of the parent record whose value is the query's parameter. */
  readonly parentId?: string;
  /** Id of a query of either shape. */
  readonly query?: string;
}

/** The document that defines the whole app. It's packaged with the app, or sent by the server. */
export interface ApplicationDefinition {
  readonly applicationId: string;
  readonly applicationName?: string;
  readonly applicationVersion: string;
  /** Versions of the app that can use this definition. */
  readonly versionCompatibilityExpression?: string;
  readonly typeLib: TypeLibraryJson;
  readonly settings?: {
    /** True if the app can start without a server. */
    readonly offlineSettings?: { readonly readEnabled?: boolean };
    /** True if users can mark records as favorites. */
    readonly favoritesEnabled?: boolean;
    readonly traversal?: { readonly entities?: readonly TraversalEntity[] };
  };
  readonly connections?: {
    /** Rights that the app requests from the server, such as "accounts.create". Everything else needs no right. */
    readonly privileges?: readonly string[];
  };
  readonly features?: readonly FeatureDefinition[];
  readonly actions?: readonly ActionDefinition[];
  readonly homePageCards?: Layouts<HomePageLayout>;
  readonly biReports?: Layouts<BIReportLayout>;
  readonly sharePage?: { readonly meeting?: Layouts<Layout>; readonly email?: Layouts<Layout> };
  /** The attributes that contain a related record's key and name, by resource. */
  readonly entityFieldMapping?: Readonly<Record<string, { readonly id: string; readonly name: string }>>;
}
