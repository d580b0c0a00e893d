import type { Photo } from 'platform';
import type { actions, model, services } from 'vkcore';

/** Connects a field of this record with the field of the related record that has the same value. */
export interface FieldPair {
  readonly sourceKey: string;
  readonly targetKey: string;
}

/** Item to add to a child collection of an existing record. If it has a key, it changes the item with this key. */
export interface AddedItem {
  readonly collection: string;
  readonly values: Readonly<Record<string, unknown>>;
  /** True to remove the item with this key instead. */
  readonly isRemoved?: boolean;
}

export interface RelationProps {
  /** "M2M" if the child items link the record to other records. */
  readonly relationship?: string;
  /** Type of the linked records. */
  readonly targetEntity?: string;
  /** Child collection of the record that contains the links. */
  readonly childName?: string;
  readonly fieldMapping?: readonly FieldPair[];
  readonly [name: string]: unknown;
}

/** Entry in a record's layout for related records. */
export interface RelatedObject {
  readonly name: string;
  readonly props?: RelationProps;
  readonly [name: string]: unknown;
}

export interface ItemKey {
  readonly name: string;
  readonly value: unknown;
}

/** Entry in a record's layout for a child collection, or for one of its items. */
export interface ChildObject extends RelatedObject {
  /** "create" or "edit" to open the item in a form. */
  readonly type?: string;
  readonly itemKey?: ItemKey;
  /** True if the record itself is being edited, and saves the item. */
  readonly isParentEdit?: boolean;
  /** Action that the assistant has started. */
  readonly botActionType?: string;
  readonly isAttachmentType?: boolean;
}

export type QueryParams = Readonly<Record<string, unknown>>;

/** Initial values for logging a call, an email or a visit: the contact and the subject. */
export interface ContactParams {
  readonly contactId?: unknown;
  readonly contactName?: unknown;
  readonly contactEmail?: unknown;
  readonly subject?: string;
  /** Code of the way in which the user has reached the contact. Undefined for the default of new records. */
  readonly channel?: string;
  /** Time at which the user has called. Undefined if that is just now. */
  readonly startTime?: string;
}

/** Action for which the user has left the app, such as a call. */
export interface OutboundAction {
  readonly actionType?: string;
  /** Time at which the user has left the app. */
  readonly since?: number;
  /** Record that the user started from. For a card in a list, this isn't the screen's record. */
  readonly row?: model.Row | undefined;
  /** Set if the contact is an item of one of the record's child collections. */
  readonly childObject?: ChildObject;
}

/**
 * Reason for opening a form, set by the code that opens it. The request for a new record passes all of it to the
 * object's scripts.
 */
export interface ContextParams {
  /** "logACall", "logAnInteraction", "logAnEmail", "logOutbound", or the name of a layout's action. */
  readonly action?: string | undefined;
  /** "edit", or the kind of screen from which the form was opened. */
  readonly view?: string | undefined;
  readonly parentStateId?: string | undefined;
  readonly childObject?: ChildObject | undefined;
  readonly relatedObject?: RelatedObject | undefined;

  /** Contact of the logged call, email or visit. */
  readonly params?: ContactParams | undefined;
  /** True if the logged action has just taken place outside the app. */
  readonly logOutbound?: boolean | undefined;
  readonly type?: string | undefined;
  /** Types of the original record and of the new one, when the user wraps up an interaction. */
  readonly source?: string | undefined;
  readonly target?: string | undefined;
  readonly interactionId?: unknown;
  readonly messageNumber?: unknown;
  readonly childContextEmail?: unknown;

  /** True if the new contact comes from the phone's address book. */
  readonly importContact?: boolean;
  /** True if the new contact comes from a business card. `url` is the address of its photo. */
  readonly businessCard?: boolean;
  readonly url?: Photo;
  readonly photoTaken?: boolean;

  /** Set if the form was opened from a suggestion. The payload contains the suggested values. */
  readonly fromSalesSuggestions?: boolean;
  readonly fromRecommendations?: boolean;
  /** The recommendation itself, so that the form still knows it after the app has restarted. */
  readonly recommendation?: unknown;
  readonly suggestionPayload?: QueryParams | undefined;
  readonly keyValue?: unknown;
  readonly refObjName?: string;

  /** Set if the record is created from this picker. */
  readonly pickerStateId?: string;
  /** Day that the user has chosen in the calendar for a new appointment, such as "2026-12-31". */
  readonly day?: string;
}

/** Entry in a layout, or on the home page, for company news. */
export interface LumafactObject {
  readonly props?: { readonly homepage?: boolean; readonly [name: string]: unknown };
  readonly [name: string]: unknown;
}

/** Point in a report whose records the user wants to see. */
export interface ReportObject {
  /** Saved search of the report, with the filter for the point. */
  readonly elastic: NonNullable<actions.RouteDef['elastic']>;
  readonly field?: unknown;
  readonly value?: unknown;
}

/** Excludes records from a picker: those whose field named by `key` has one of `values`. */
export interface FilterItems {
  readonly key?: string;
  readonly values?: readonly unknown[];
}

/**
 * File or note that another app has shared with this one. The share list adds the properties that the other app has
 * left out.
 */
export type SharedFileEntry = Parameters<services.AttachmentsProvider['copyAttachmentsForSharing']>[0][number];

/**
 * Parameters of an action, apart from the object's name and the record. The action's target determines which ones it
 * needs.
 */
export interface NavigationParameters extends Omit<OutboundAction, 'row'> {
  readonly relatedObject?: RelatedObject;
  readonly reportObject?: ReportObject;
  readonly lumafactObject?: LumafactObject;
  readonly salesSuggestionsObject?: unknown;
  readonly contextParams?: ContextParams;
  readonly queryParams?: QueryParams;
  readonly key?: unknown;
  readonly mode?: string;
  readonly hierarchical?: boolean;
  readonly parentObjectName?: string;
  readonly parentStateId?: string;
  readonly filterItems?: FilterItems;
  readonly typedName?: string | undefined;
  readonly homecard?: services.HomePageCardSetting | undefined;
  readonly header?: string;
  readonly fileUrls?: readonly SharedFileEntry[];
  readonly child?: unknown;
  readonly biReportStatePath?: unknown;
  readonly configuredReports?: unknown;
  readonly reportMetadata?: { readonly objectResource?: string | undefined; readonly reportFilters?: unknown };
  /** Item of a chart whose details the user wants to see. */
  readonly reportDrillObject?: unknown;
  readonly summaryRow?: unknown;
  readonly outbound?: boolean | undefined;
  readonly type?: string | undefined;
  /** The action that led here, including the user's answer to its question. */
  readonly actionMetadata?: unknown;
  /** Action that the assistant has started. */
  readonly botActionType?: string;
  /** Values that the user has already entered elsewhere for the record to edit. */
  readonly enteredValues?: Readonly<Record<string, unknown>>;
  /** Items that the user has already entered elsewhere for the record's child collections. */
  readonly enteredItems?: readonly AddedItem[];
}
