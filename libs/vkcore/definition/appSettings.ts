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
  /** Who wins when somebody else changed the record meanwhile. */
  readonly conflictPolicy?: string;
}

/** One card of the home page. The members that only the card reads are handed on to it. */
export interface HomePageCardSetting {
  /** An object type, or the kind of a card that shows something else. */
  readonly resource: string;
  readonly queryName?: string;
  readonly [member: string]: unknown;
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
