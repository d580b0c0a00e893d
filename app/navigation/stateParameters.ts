import type { model, services } from 'vkcore';
import type { RouterState } from '../vocabulary/index.ts';
import type {
  ChildObject,
  ContextParams,
  FilterItems,
  ItemKey,
  LumafactObject,
  QueryParams,
  RelatedObject,
  ReportObject,
  SharedFileEntry,
} from './navigationParameters.ts';

interface OfObject {
  readonly objectName: string;
}

interface OfRecord extends OfObject {
  /** The title over what belongs to the record. Empty when it has no name. */
  readonly parentRecordName: string;
}

/** How a screen finds its record. Without a type of navigation it is the current row of the navigation stack. */
interface RecordQuery {
  /** "selector": by the fields of another record that leads to it. */
  readonly navigationType?: 'primaryKey' | 'selector';
  /** `$key` for "primaryKey". */
  readonly queryParams?: QueryParams | undefined;
}

export interface ListParameters extends OfObject {}

export interface SummaryParameters extends OfObject, RecordQuery {}

interface FormParameters extends OfObject {
  readonly type?: string | undefined;
  readonly contextParams?: ContextParams | undefined;
}

export interface EditParameters extends FormParameters, RecordQuery {
  /** The item of a record's child collection that is edited, or the collection that gets one. */
  readonly childObject?: ChildObject;
  readonly parentRecordName?: string;
  /** What the new record is created for. */
  readonly relatedObject?: RelatedObject | undefined;
  readonly props?: { readonly botActionType?: string | undefined };
}

/** A list that hangs on a record or on a card, by what it was opened from. Exactly one of the objects is there. */
export interface ChildListParameters extends OfObject {
  readonly parentRecordName?: string | undefined;
  readonly childObject?: ChildObject | undefined;
  readonly relatedObject?: RelatedObject | undefined;
  /** Company news, of an account or of the home page. */
  readonly lumafactObject?: LumafactObject | undefined;
  readonly reportObject?: ReportObject | undefined;
  readonly homeObject?: { readonly name: string; readonly homecard: services.HomePageCardSetting | undefined };
  readonly botObject?: { readonly name: string };
  readonly salesSuggestionsObject?: unknown;
  /** The key of the record that the suggestions are for. */
  readonly objectId?: unknown;
}

export interface ChildDetailParameters extends OfRecord {
  readonly childObject: ChildObject;
}

export interface NoteParameters extends OfRecord {
  readonly actionType: string;
  /** "navigation-action-bot_create" for a note that the assistant has prepared in a new record. */
  readonly botActionType: string;
  readonly childName: string;
  readonly itemKey?: ItemKey | undefined;
  /** The record itself is being edited, and saves the note. */
  readonly isParentEdit?: boolean | undefined;
}

interface AttachmentParameters extends OfRecord {
  readonly childName: string;
}

interface AnyPickerParameters extends OfObject {
  /** One record is picked unless this is "multi". */
  readonly mode?: string | undefined;
  /** The screen that gets what is picked. */
  readonly parentStateId?: string | undefined;
}

export interface PickerParameters extends AnyPickerParameters {
  readonly filterItems?: FilterItems | undefined;
  /** The child collection whose item is being edited. */
  readonly childObject?: ChildObject | undefined;
}

export interface HierarchicalPickerParameters extends AnyPickerParameters {
  readonly parentObjectName?: string | undefined;
}

export interface NotifyPickerParameters {
  /** The type of the appointment. */
  readonly objectName?: string;
  /** The chosen action, which says whether a text message or an e-mail is sent. */
  readonly actionMetadata?: unknown;
}

interface ReportListParameters extends OfObject {
  readonly child?: unknown;
  readonly summaryRow?: model.Row | undefined;
  readonly biReportStatePath?: unknown;
  readonly configuredReports?: unknown;
  readonly parentObjectName?: string;
}

interface ReportDetailParameters {
  readonly objectName?: string;
  readonly rowObject?: model.Row | undefined;
  readonly objectResourceName?: string | undefined;
  readonly reportFilters?: unknown;
  /** The point of a chart that was tapped. */
  readonly reportDrillObject?: unknown;
  readonly summaryRow?: unknown;
  readonly parentObjectName?: string | undefined;
}

interface ParametersByState {
  readonly list: ListParameters;
  readonly salesSuggestions: OfObject;
  readonly calendar: OfObject & { readonly contextParams?: ContextParams | undefined };
  readonly summary: SummaryParameters;
  readonly edit: EditParameters;
  readonly interactionEdit: FormParameters & { readonly childObject?: ChildObject };
  readonly conversationMessages: FormParameters & { readonly relatedObject?: RelatedObject };
  readonly leadRetireRejectReasonEdit: OfObject & { readonly actionName: string | undefined };
  readonly childList: ChildListParameters;
  readonly childDetail: ChildDetailParameters;
  readonly note: NoteParameters;
  readonly attachmentEdit: AttachmentParameters & {
    readonly type: 'create';
    readonly isParentEdit?: boolean | undefined;
  };
  readonly attachmentPreview: AttachmentParameters & { readonly itemKey: ItemKey | undefined };
  readonly picker: PickerParameters;
  readonly hierarchicalPicker: HierarchicalPickerParameters;
  readonly notifyPicker: NotifyPickerParameters;
  readonly activityStreamList: OfRecord & { readonly currentRow: model.Row | undefined };
  readonly biReportList: ReportListParameters;
  readonly biReportDetail: ReportDetailParameters;
  readonly shareList: { readonly fileUrls: readonly SharedFileEntry[] | undefined };
}

/** What each screen is opened with. Those that are not named above take nothing. */
export type StateParameters = {
  readonly [Name in RouterState]: Name extends keyof ParametersByState
    ? ParametersByState[Name]
    : Readonly<Record<string, never>>;
};

/** The screens that can be opened by their name alone. */
export type PlainState = {
  [Name in RouterState]: Readonly<Record<never, never>> extends StateParameters[Name] ? Name : never;
}[RouterState];
