import type { QueryParamValues } from '../model/queryParam.ts';
import type { DynamicSort } from '../model/urlDefinition.ts';

/** Whom a feature is for. A list that is empty or missing means everybody, and so does the region "all". */
export interface FeatureSettings {
  readonly enabled?: boolean;
  readonly assignedRegions?: readonly string[];
  readonly assignedRoles?: readonly string[];
}

export interface OfflineSettings {
  readonly readEnabled?: boolean;
  readonly writeEnabled?: boolean;
  /** Changes go to the queue even while the device is online. */
  readonly deferredWritesEnabled?: boolean;
  /** False keeps the device from reading records ahead by itself. */
  readonly primingEnabled?: boolean;
  /** Who wins when somebody else changed the record meanwhile. */
  readonly conflictPolicy?: string;
}

/** Servers say no by false, 0, "0" or an empty text. */
type Switch = boolean | number | string;

/** One card of the home page. */
export interface HomePageCardSetting {
  /** An object type, or the kind of a card that shows something else. */
  readonly resource: string;
  /** Names the card's own texts. Of a report chart: the report's number. */
  readonly id?: string;
  /** "list" for a plain way to a list, "visualization" for a report chart. */
  readonly type?: string;
  /** Sales representatives and administrators, unless given. An empty list means nobody. */
  readonly assignedRoles?: readonly string[];
  readonly queryName?: string;
  readonly dynamicParams?: readonly QueryParamValues[];
  readonly savedSearchQuuid?: string;
  readonly sort?: readonly DynamicSort[];
  /** The first is the amount that the card shows. */
  readonly aggregationField?: readonly { readonly id: string; readonly name: string }[];
  /** Translation keys in place of the usual ones. */
  readonly labelIds?: { readonly header?: string; readonly title?: string; readonly footer?: string };
  readonly renderCount?: boolean;
  /** Which groups of tasks are shown: each, unless it is switched off. */
  readonly renderDueToday?: Switch;
  readonly renderDuePast?: Switch;
  readonly renderDueFuture?: Switch;
  /** How far back company news reach. */
  readonly daysInPast?: number;
}

/** The server of the assistant. */
export interface AssistantChannel {
  readonly serverUrl?: string;
  readonly channelId?: string;
}

/** What a company sets for its users, as its server delivers it. */
export interface AppSettings {
  /** Where ratings of the app are mailed to. */
  readonly feedbackURL?: string;
  readonly offline?: OfflineSettings;
  readonly features?: {
    readonly notifications?: FeatureSettings;
    readonly toastBanner?: FeatureSettings;
    /** News of companies. */
    readonly lumafact?: FeatureSettings;
    /** The assistant. */
    readonly bot?: FeatureSettings;
    readonly recommendations?: FeatureSettings;
    readonly newRecommendations?: FeatureSettings;
    readonly nextBestActions?: FeatureSettings;
    readonly salesInsights?: FeatureSettings;
    readonly salesSuggestions?: FeatureSettings;
    /** The integration of the system that puts quotes together. */
    readonly cpq?: FeatureSettings;
    /** The company's own business scripts. */
    readonly scripts?: FeatureSettings;
  };
  /** Reminders that the device gives by itself. */
  readonly localNotifications?: { readonly appointments?: FeatureSettings };
  readonly botChannel?: AssistantChannel;
  readonly homePage?: readonly HomePageCardSetting[];
  readonly cardScan?: { readonly enableCardScan?: boolean; readonly enableCardScanInRegion?: readonly string[] };
  /** Fields that choose from records. */
  readonly dcl?: { readonly showLastSavedSearchOnField?: boolean };
}
