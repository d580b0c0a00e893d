import type { model, services } from 'vkcore';
import type { RouterState } from '../vocabulary/index.ts';
import type {
  ChildObject,
  ContextParams,
  FilterItems,
  ItemKey,
  LumafactObject,
  NavigationParameters,
  QueryParams,
  RelatedObject,
  ReportObject,
  SharedFileEntry,
} from './navigationParameters.ts';

interface ObjectParameters {
  readonly objectName: string;
}

interface RecordParameters extends ObjectParameters {
  /** Title for data that belongs to the record. Empty if the record has no name. */
  readonly parentRecordName: string;
}

/**
 * Describes how a screen finds its record. Without a navigation type, the screen uses the last record in the navigation
 * stack.
 */
interface RecordQuery {
  /** "selector" finds the record by the fields of another record that refers to it. */
  readonly navigationType?: 'primaryKey' | 'selector';
  /** Contains `$key` for "primaryKey". */
  readonly queryParams?: QueryParams | undefined;
}

export interface ListParameters extends ObjectParameters {}

export interface SummaryParameters extends ObjectParameters, RecordQuery {
  readonly contextParams?: ContextParams | undefined;
}

interface FormParameters extends ObjectParameters {
  readonly type?: string | undefined;
  readonly contextParams?: ContextParams | undefined;
}

export interface EditParameters extends FormParameters, RecordQuery {
  /** Child item to edit, or the collection to which an item is added. */
  readonly childObject?: ChildObject;
  readonly parentRecordName?: string;
  /** Entry in another record's layout for which the new record is created. */
  readonly relatedObject?: RelatedObject | undefined;
  readonly props?: Pick<NavigationParameters, 'botActionType' | 'enteredItems' | 'enteredValues'>;
}

/**
 * Parameters of a list that belongs to a record or a card. Which of the objects is set depends on where the list was
 * opened. There's always exactly one.
 */
export interface ChildListParameters extends ObjectParameters {
  readonly parentRecordName?: string | undefined;
  readonly childObject?: ChildObject | undefined;
  readonly relatedObject?: RelatedObject | undefined;
  /** Company news about an account, or for the home page. */
  readonly lumafactObject?: LumafactObject | undefined;
  readonly reportObject?: ReportObject | undefined;
  readonly homeObject?: { readonly name: string; readonly homecard: services.HomePageCardSetting | undefined };
  readonly botObject?: { readonly name: string };
  readonly salesSuggestionsObject?: unknown;
  /** Key of the record that the suggestions are for. */
  readonly objectId?: unknown;
}

export interface ChildDetailParameters extends RecordParameters {
  readonly childObject: ChildObject;
}

export interface NoteParameters extends RecordParameters {
  readonly actionType: string;
  /** "navigation-action-bot_create" for a note that the assistant has prepared in a new record. */
  readonly botActionType: string;
  readonly childName: string;
  readonly itemKey?: ItemKey | undefined;
  /** True if the record itself is being edited, and saves the note. */
  readonly isParentEdit?: boolean | undefined;
}

interface AttachmentParameters extends RecordParameters {
  readonly childName: string;
}

interface AnyPickerParameters extends ObjectParameters {
  /** "multi" for several records. Otherwise, the user picks one. */
  readonly mode?: string | undefined;
  /** State id of the screen that gets the picked records. */
  readonly parentStateId?: string | undefined;
}

export interface PickerParameters extends AnyPickerParameters {
  readonly filterItems?: FilterItems | undefined;
  /** Child collection whose item is being edited. */
  readonly childObject?: ChildObject | undefined;
  /** Name that the user has typed into the field. */
  readonly typedName?: string | undefined;
}

export interface HierarchicalPickerParameters extends AnyPickerParameters {
  readonly parentObjectName?: string | undefined;
}

export interface NotifyPickerParameters {
  /** Type of the appointment. */
  readonly objectName?: string;
  /** The chosen action, which decides between a text message and an email. */
  readonly actionMetadata?: unknown;
}

interface ReportListParameters extends ObjectParameters {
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
  /** Point of a chart that the user has tapped. */
  readonly reportDrillObject?: unknown;
  readonly summaryRow?: unknown;
  readonly parentObjectName?: string | undefined;
}

interface ParametersByState {
  readonly list: ListParameters;
  readonly salesSuggestions: ObjectParameters;
  readonly calendar: ObjectParameters & { readonly contextParams?: ContextParams | undefined };
  readonly summary: SummaryParameters;
  readonly edit: EditParameters;
  readonly interactionEdit: FormParameters & { readonly childObject?: ChildObject };
  readonly conversationMessages: FormParameters & { readonly relatedObject?: RelatedObject };
  readonly leadRetireRejectReasonEdit: ObjectParameters & { readonly actionName: string | undefined };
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
  readonly activityStreamList: RecordParameters & { readonly currentRow: model.Row | undefined };
  readonly biReportList: ReportListParameters;
  readonly biReportDetail: ReportDetailParameters;
  readonly shareList: { readonly fileUrls: readonly SharedFileEntry[] | undefined };
}

/** Parameters of each screen. Screens that aren't listed above have none. */
export type StateParameters = {
  readonly [Name in RouterState]: Name extends keyof ParametersByState
    ? ParametersByState[Name]
    : Readonly<Record<string, never>>;
};

/** Screens that can be opened without parameters. */
export type PlainState = {
  [Name in RouterState]: Readonly<Record<never, never>> extends StateParameters[Name] ? Name : never;
}[RouterState];
