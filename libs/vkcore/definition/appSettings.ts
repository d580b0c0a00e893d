import type { QueryParamValues } from '../model/queryParam.ts';
import type { DynamicSort } from '../model/urlDefinition.ts';

/** The users that a feature is for. An empty or missing list means all users, and so does the entry "all". */
export interface FeatureSettings {
  readonly enabled?: boolean;
  readonly assignedRegions?: readonly string[];
  readonly assignedRoles?: readonly string[];
}

export interface OfflineSettings {
  readonly readEnabled?: boolean;
  readonly writeEnabled?: boolean;
  /** True to queue changes even while the device is online. */
  readonly deferredWritesEnabled?: boolean;
  /** False prevents the device from reading records in advance. */
  readonly primingEnabled?: boolean;
  /** Decides whose changes win if another user has changed the record in the meantime. */
  readonly conflictPolicy?: string;
}

/** Servers send false, 0, "0" or an empty text to turn something off. */
type Switch = boolean | number | string;

/** A card on the home page. */
export interface HomePageCardSetting {
  /** An object type, or the kind of a card that shows something else. */
  readonly resource: string;
  /** Identifies the card's own texts. For a report chart, it's the report's number. */
  readonly id?: string;
  /** "list" for a plain link to a list, "visualization" for a report chart. */
  readonly type?: string;
  /** Default: sales representatives and administrators. An empty list means nobody. */
  readonly assignedRoles?: readonly string[];
  readonly queryName?: string;
  readonly dynamicParams?: readonly QueryParamValues[];
  readonly savedSearchQuuid?: string;
  readonly sort?: readonly DynamicSort[];
  /** The first one is the amount that the card shows. */
  readonly aggregationField?: readonly { readonly id: string; readonly name: string }[];
  /** Translation keys that replace the default ones. */
  readonly labelIds?: { readonly header?: string; readonly title?: string; readonly footer?: string };
  readonly renderCount?: boolean;
  /** The groups of tasks to show. All of them are shown unless turned off. */
  readonly renderDueToday?: Switch;
  readonly renderDuePast?: Switch;
  readonly renderDueFuture?: Switch;
  /** Maximum age of company news. */
  readonly daysInPast?: number;
}

/** Server and channel of the assistant. */
export interface AssistantChannel {
  readonly serverUrl?: string;
  readonly channelId?: string;
}

/** A company's settings for its users, as its server sends them. */
export interface AppSettings {
  /** Email address for ratings of the app. */
  readonly feedbackURL?: string;
  readonly offline?: OfflineSettings;
  readonly features?: {
    readonly notifications?: FeatureSettings;
    readonly toastBanner?: FeatureSettings;
    /** Company news. */
    readonly lumafact?: FeatureSettings;
    /** The assistant. */
    readonly bot?: FeatureSettings;
    readonly recommendations?: FeatureSettings;
    readonly newRecommendations?: FeatureSettings;
    readonly nextBestActions?: FeatureSettings;
    readonly salesInsights?: FeatureSettings;
    readonly salesSuggestions?: FeatureSettings;
    /** Integration of the system that creates quotes. */
    readonly cpq?: FeatureSettings;
    /** The company's own business scripts. */
    readonly scripts?: FeatureSettings;
  };
  /** Reminders that the device creates without the server. */
  readonly localNotifications?: { readonly appointments?: FeatureSettings };
  readonly botChannel?: AssistantChannel;
  readonly homePage?: readonly HomePageCardSetting[];
  readonly cardScan?: { readonly enableCardScan?: boolean; readonly enableCardScanInRegion?: readonly string[] };
  /** Fields in which users choose a record. */
  readonly dcl?: { readonly showLastSavedSearchOnField?: boolean };
}
