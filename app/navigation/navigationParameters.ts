import type { Photo } from 'platform';
import type { actions, model, services } from 'vkcore';

/** How the fields of one record fill those of another. */
export interface FieldPair {
  readonly sourceKey: string;
  readonly targetKey: string;
}

export interface RelationProps {
  /** "M2M" when the child items join the record with others. */
  readonly relationship?: string;
  /** The type of those others. */
  readonly targetEntity?: string;
  /** The collection of the record that holds the child items. */
  readonly childName?: string;
  readonly fieldMapping?: readonly FieldPair[];
  readonly [name: string]: unknown;
}

/** An entry of a record's layout that stands for records related to it. */
export interface RelatedObject {
  readonly name: string;
  readonly props?: RelationProps;
  readonly [name: string]: unknown;
}

export interface ItemKey {
  readonly name: string;
  readonly value: unknown;
}

/** An entry of a record's layout that stands for one of its child collections, and for one item of that. */
export interface ChildObject extends RelatedObject {
  /** "create" or "edit" opens the item in a form. */
  readonly type?: string;
  readonly itemKey?: ItemKey;
  /** The record itself is being edited, and saves the item. */
  readonly isParentEdit?: boolean;
  /** What the assistant began. */
  readonly botActionType?: string;
  readonly isAttachmentType?: boolean;
}

export type QueryParams = Readonly<Record<string, unknown>>;

/** What a call, a mail or a visit is logged with from the start: whom it was with, and what it is called. */
export interface ContactParams {
  readonly contactId?: unknown;
  readonly contactName?: unknown;
  readonly contactEmail?: unknown;
  readonly subject?: string;
}

/** What the user left the app for. */
export interface OutboundAction {
  readonly actionType?: string;
  /** The record that it was done from. On a card of a list, that is not the screen's. */
  readonly row?: model.Row | undefined;
  /** The contact is an item of one of the record's child collections. */
  readonly childObject?: ChildObject;
}

/**
 * Why a form is opened, said by the code that opens it. All of it goes along with the request for a new record, to the
 * scripts of the object.
 */
export interface ContextParams {
  /** "logACall", "logAnInteraction", "logAnEmail", "logOutbound", or the name of a layout's action. */
  readonly action?: string | undefined;
  /** "edit", or the kind of screen that the form was opened from. */
  readonly view?: string | undefined;
  readonly parentStateId?: string | undefined;
  readonly childObject?: ChildObject | undefined;
  readonly relatedObject?: RelatedObject | undefined;

  /** Whom the logged contact was with. */
  readonly params?: ContactParams | undefined;
  /** What is logged took place outside the app just now. */
  readonly logOutbound?: boolean | undefined;
  readonly type?: string | undefined;
  /** The types of the records that an interaction is wrapped up from, and as. */
  readonly source?: string | undefined;
  readonly target?: string | undefined;
  readonly interactionId?: unknown;
  readonly messageNumber?: unknown;
  readonly childContextEmail?: unknown;

  /** The new person is in the phone's address book. */
  readonly importContact?: boolean;
  /** The new person is on a card, whose photo has this address. */
  readonly businessCard?: boolean;
  readonly url?: Photo;
  readonly photoTaken?: boolean;

  /** The form follows a suggestion, with what that proposes. */
  readonly fromSalesSuggestions?: boolean;
  readonly fromRecommendations?: boolean;
  readonly suggestionPayload?: QueryParams | undefined;
  readonly keyValue?: unknown;
  readonly refObjName?: string;

  /** The record is created from this picker. */
  readonly pickerStateId?: string;
}

/** The entry of a layout, or of the home page, that stands for company news. */
export interface LumafactObject {
  readonly props?: { readonly homepage?: boolean; readonly [name: string]: unknown };
  readonly [name: string]: unknown;
}

/** The point of a report that the user wants to see the records of. */
export interface ReportObject {
  /** The saved search of the report, and what the point adds to it. */
  readonly elastic: NonNullable<actions.RouteDef['elastic']>;
  readonly field?: unknown;
  readonly value?: unknown;
}

/** Records that a picker does not offer: those with one of the values in the field "key". */
export interface FilterItems {
  readonly key?: string;
  readonly values?: readonly unknown[];
}

/** As the core takes files in for several records. The share list completes what the other app has left out. */
export type SharedFileEntry = Parameters<services.AttachmentsProvider['copyAttachmentsForSharing']>[0][number];

/** What an action needs beside an object's name and a record. Which of these, its target says. */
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
  readonly homecard?: services.HomePageCardSetting | undefined;
  readonly header?: string;
  readonly fileUrls?: readonly SharedFileEntry[];
  readonly child?: unknown;
  readonly biReportStatePath?: unknown;
  readonly configuredReports?: unknown;
  readonly reportMetadata?: { readonly objectResource?: string | undefined; readonly reportFilters?: unknown };
  /** The item of a chart that the user wants to look into. */
  readonly reportDrillObject?: unknown;
  readonly summaryRow?: unknown;
  readonly outbound?: boolean | undefined;
  readonly type?: string | undefined;
  /** The action that led here, with what was chosen when it asked back. */
  readonly actionMetadata?: unknown;
  /** What the assistant began. */
  readonly botActionType?: string;
}
