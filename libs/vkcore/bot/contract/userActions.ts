import type { Row, RowExport } from '../../model/row.ts';
import { parseStored, pick } from './stored.ts';
import { BotUserActionType } from './vocabulary.ts';

/** A question or message for the user. A question stays open until the user answers it. */
export class BotUserAction {
  constructor(readonly type: BotUserActionType) {}
}

export interface SavedSearchCandidate {
  readonly savedSearch: { readonly id: string; readonly name: string };
  readonly score?: number;
}

const {
  CREATE,
  CREATE_FIELD_INPUT,
  CONFIRM_CANCEL,
  CONFIRM_COMMIT_CREATE_NO_RESPONSE,
  DID_YOU_MEAN,
  DISPLAY_MESSAGE,
  EDIT,
  HELP_MESSAGE,
  MESSAGE,
  PICK_ONE,
  PROMPT,
  PROMPT_REPEAT,
  REQUESTED_FIELD,
  SEARCH_ALL_RESULTS,
  SKIP,
  START_NEW_SEARCH,
} = BotUserActionType;

const FAILURE = 'Unable to parse bot_user_action ';

type Make<Type extends BotUserActionType, Action> = new (type: Type) => Action;

/** Creates the `fromJSON` function of a class. The chat history stores actions as text. */
function reader<Type extends BotUserActionType>(
  types: readonly Type[],
  fields: readonly string[],
  falsyFields: readonly string[] = [],
) {
  return <Action extends object>(text: string, make: Make<Type, Action>): Action | undefined => {
    const stored = parseStored(text, FAILURE);
    const type = types.find((accepted) => accepted === stored?.type);
    return stored && type && Object.assign(new make(type), pick(stored, fields, falsyFields));
  };
}

const readPickOne = reader(
  [PICK_ONE],
  [
    'startIndex',
    'endIndex',
    'invalid',
    'repeatCount',
    'hasSuggestions',
    'userRelevantSearch',
    'searchText',
    'resourceOriginalString',
    'entityMatch',
    'getInContext',
    'botQuery',
  ],
  ['hasSuggestions', 'getInContext'],
);

/** Asks the user to choose one of the shown records. */
export class PickOneUserAction extends BotUserAction {
  /** Numbers of the first and the last choice, starting at 1. */
  startIndex?: number;
  endIndex?: number;
  /** True when the previous reply wasn't a valid choice. */
  invalid?: boolean;
  repeatCount?: number;
  hasSuggestions?: boolean;
  userRelevantSearch?: boolean | undefined;
  utterance?: string | undefined;
  searchText?: string | undefined;
  resourceOriginalString?: string | undefined;
  entityMatch?: unknown;
  /** True when the chosen record becomes the context of the pending request. */
  getInContext?: boolean;
  botQuery?: unknown;

  static fromJSON(text: string): PickOneUserAction | undefined {
    return readPickOne(text, PickOneUserAction);
  }
}

const readPrompt = reader(
  [PROMPT, PROMPT_REPEAT],
  ['requestedField', 'repeatCount', 'hasSuggestions', 'getInContext', 'types'],
  ['getInContext'],
);

/** Asks for more details, or for other words. */
export class PromptUserAction extends BotUserAction {
  requestedField?: unknown;
  repeatCount?: number;
  hasSuggestions?: boolean;
  getInContext?: boolean;
  /** Types of the records that the user can mean, and the name of the record if there's only one of this type. */
  types?: readonly { readonly resource: string; readonly name?: string }[];

  static fromJSON(text: string): PromptUserAction | undefined {
    return readPrompt(text, PromptUserAction);
  }
}

const readCreate = reader([CREATE], ['resource', 'child', 'uploadAttachment', 'repeatCount']);

/** Opens the form for a new record, or asks for a file to attach. */
export class CreateUserAction extends BotUserAction {
  resource?: string | undefined;
  child?: string | undefined;
  uploadAttachment?: boolean;
  repeatCount?: number;
  /** True when the record, or its new item, already contains values that the user has said. */
  isPrepared?: boolean;
  /** Values that the user has given for a report on the appointment in the message. */
  reportValues?: Readonly<Record<string, unknown>>;

  static fromJSON(text: string): CreateUserAction | undefined {
    const action = readCreate(text, CreateUserAction);
    return action && !action.resource ? new CreateUserAction(CREATE) : action;
  }
}

const readEdit = reader([EDIT], ['resource']);

export class EditUserAction extends BotUserAction {
  resource?: string | undefined;
  /** Values that the form should already contain, such as the new date after "move it to Friday". */
  changes?: Readonly<Record<string, unknown>>;
  /** Items that the form should add to child collections, such as the person in "invite Lucia", or remove from them. */
  addedItems?: readonly {
    readonly collection: string;
    readonly values: Readonly<Record<string, unknown>>;
    readonly isRemoved?: boolean;
  }[];

  static fromJSON(text: string): EditUserAction | undefined {
    return readEdit(text, EditUserAction);
  }
}

const readDidYouMean = reader([DID_YOU_MEAN], ['key', 'valueSet', 'displayList', 'hasMore', 'isAllSavedSearchList']);

/** Asks which of several saved searches the user means. */
export class DidYouMeanUserAction extends BotUserAction {
  key?: string;
  valueSet?: readonly SavedSearchCandidate[];
  displayList?: readonly string[];
  hasMore?: boolean;
  isAllSavedSearchList?: boolean;

  static fromJSON(text: string): DidYouMeanUserAction | undefined {
    return readDidYouMean(text, DidYouMeanUserAction);
  }
}

const readMessage = reader(
  [MESSAGE, DISPLAY_MESSAGE],
  ['message', 'scriptOutcomeMessages', 'unknownWords', 'question'],
);

export class MessageUserAction extends BotUserAction {
  message?: string;
  /** Words that the assistant doesn't understand. */
  unknownWords?: readonly string[];
  /** The open question, for examples of answers to it. */
  question?: BotUserActionType | undefined;
  scriptOutcomeMessages?: unknown;

  static fromJSON(text: string): MessageUserAction | undefined {
    return readMessage(text, MessageUserAction);
  }
}

const readCancel = reader([CONFIRM_CANCEL], ['resource', 'child']);

export class ConfirmCancelUserAction extends BotUserAction {
  resource?: string | undefined;
  child?: string | undefined;

  static fromJSON(text: string): ConfirmCancelUserAction | undefined {
    return readCancel(text, ConfirmCancelUserAction);
  }
}

const readSkip = reader([SKIP], ['resource', 'child']);

export class SkipUserAction extends BotUserAction {
  resource?: string | undefined;
  child?: string | undefined;

  static fromJSON(text: string): SkipUserAction | undefined {
    return readSkip(text, SkipUserAction);
  }
}

const readNoResponse = reader([CONFIRM_COMMIT_CREATE_NO_RESPONSE], ['commitType', 'resource', 'child', 'refusal']);

/** Asks whether to try to save the record again. */
export class ConfirmCommitCreateNoResponseUserAction extends BotUserAction {
  commitType?: string;
  resource?: string | undefined;
  child?: string | undefined;
  /** Why the save failed, according to the server or a script. */
  refusal?: string | undefined;

  static fromJSON(text: string): ConfirmCommitCreateNoResponseUserAction | undefined {
    return readNoResponse(text, ConfirmCommitCreateNoResponseUserAction);
  }
}

/** A value that the user confirms before a record is saved. */
export interface ConfirmedField {
  readonly field: string;
  readonly value: unknown;
  readonly label?: string | undefined;
  readonly type?: string | undefined;
  readonly isLov?: boolean | undefined;
  readonly lovMeaning?: string | undefined;
}

/** Asks whether to save a record with these values. */
export class ConfirmCommitCreateUserAction extends BotUserAction {
  commitType?: string;
  resource?: string | undefined;
  child?: string | undefined;
  fields?: readonly ConfirmedField[];
  /** The appointment to which the record is a follow-up. */
  parentRow?: Row | undefined;
  /** Names in the user's text that several records have, so that the new record isn't linked to them. */
  unlinkedNames?: readonly string[];
  /** Name of the customer on screen, if the record could belong to one, but doesn't. */
  suggestedCustomer?: string | undefined;
  rowsExport?: RowExport | undefined;
}

/** Asks whether a new record belongs to the record in context. */
export class ConfirmContextUserAction extends BotUserAction {
  contextResource?: string | undefined;
  key?: unknown;
  resource?: string | undefined;
  child?: string | undefined;
  row?: Row | undefined;
  rowsExport?: RowExport | undefined;
}

/** Asks which kind of follow-up to create for an appointment. */
export class ConfirmFollowUpTypeUserAction extends BotUserAction {
  row?: Row | undefined;
  invalid = false;
  repeatCount = 0;
  rowsExport?: RowExport | undefined;
}

interface FieldInput {
  readonly label?: string | undefined;
  readonly dataType?: string | undefined;
  readonly defaultValue?: unknown;
  readonly field?: string | undefined;
  readonly allowSkip?: boolean | undefined;
  readonly lovMeaning?: string | undefined;
  readonly displayType?: string | undefined;
}

/** Asks for one field of a record that is being created. */
export class CreateFieldInputUserAction extends BotUserAction {
  label: string | undefined;
  dataType: string | undefined;
  defaultValue: unknown;
  field: string | undefined;
  allowSkip: boolean | undefined;
  lovMeaning: string | undefined;
  displayType: string | undefined;
  hasSuggestions?: boolean;
  getInContext = true;
  repeatCount?: number;
  /** True when the user has to continue in the form. */
  continueInForm?: boolean;
  /** Object type of the records from which the field takes its value. */
  dclResource?: string | undefined;
  lovData?: unknown;
  hasSkipped?: boolean;

  constructor(type: BotUserActionType, input: FieldInput = {}) {
    super(type);
    this.label = input.label;
    this.dataType = input.dataType;
    this.defaultValue = input.defaultValue;
    this.field = input.field;
    this.allowSkip = input.allowSkip;
    this.lovMeaning = input.lovMeaning;
    this.displayType = input.displayType ?? input.dataType;
  }

  static fromJSON(text: string): CreateFieldInputUserAction | undefined {
    const action = readFieldInput(text, CreateFieldInputUserAction);
    if (action) action.displayType ??= action.dataType;
    return action;
  }
}

const readFieldInput = reader(
  [CREATE_FIELD_INPUT],
  [
    'label',
    'dataType',
    'defaultValue',
    'field',
    'allowSkip',
    'lovMeaning',
    'displayType',
    'repeatCount',
    'continueInForm',
    'dclResource',
    'hasSuggestions',
    'getInContext',
  ],
  ['defaultValue', 'allowSkip', 'getInContext'],
);

const readHelp = reader([HELP_MESSAGE], ['resource', 'data', 'predefinedQuery', 'category']);

/** Explains what the user can ask about the shown list or record. */
export class HelpMessageUserAction extends BotUserAction {
  resource?: string | undefined;
  data?: Readonly<Record<string, unknown>>;
  predefinedQuery?: string | undefined;
  category?: 'list' | 'detail';

  static fromJSON(text: string): HelpMessageUserAction | undefined {
    return readHelp(text, HelpMessageUserAction);
  }
}

const readRequestedField = reader(
  [REQUESTED_FIELD],
  [
    'key',
    'valueSet',
    'resource',
    'displayList',
    'field',
    'resourceSingular',
    'fieldValue',
    'fieldType',
    'fieldLabel',
    'isLov',
    'isPercent',
    'lovMeaning',
    'company',
  ],
);

/** Answers a question about a field of a record. */
export class RequestedFieldUserAction extends BotUserAction {
  key?: string;
  valueSet?: unknown;
  resource?: string | undefined;
  displayList?: readonly string[];
  field?: string;
  resourceSingular?: string | undefined;
  fieldValue?: unknown;
  fieldType?: string | undefined;
  fieldLabel?: string | undefined;
  isLov = false;
  isPercent = false;
  lovMeaning?: string | undefined;
  /** Name of the company to which the field belongs, if the user has asked about a person. */
  company?: string | undefined;

  static fromJSON(text: string): RequestedFieldUserAction | undefined {
    return readRequestedField(text, RequestedFieldUserAction);
  }
}

const readNewSearch = reader(
  [START_NEW_SEARCH],
  ['key', 'valueSet', 'resource', 'displayList', 'searchText', 'resourceOriginalString', 'entityMatch', 'botQuery'],
);

export class StartNewSearchUserAction extends BotUserAction {
  key?: string;
  valueSet?: unknown;
  resource?: string | undefined;
  displayList?: readonly string[];
  searchText?: string | undefined;
  resourceOriginalString?: string | undefined;
  entityMatch?: unknown;
  botQuery?: unknown;

  static fromJSON(text: string): StartNewSearchUserAction | undefined {
    return readNewSearch(text, StartNewSearchUserAction);
  }
}

const readSearchAll = reader(
  [SEARCH_ALL_RESULTS],
  [
    'key',
    'valueSet',
    'resource',
    'displayList',
    'userRelevantSearch',
    'searchText',
    'resourceOriginalString',
    'entityMatch',
  ],
);

/** Offers to search all records, not only the user's own. */
export class SearchAllResultsUserAction extends BotUserAction {
  key?: string;
  valueSet?: unknown;
  resource?: string | undefined;
  displayList?: readonly string[];
  userRelevantSearch?: boolean;
  searchText?: string | undefined;
  resourceOriginalString?: string | undefined;
  entityMatch?: unknown;

  static fromJSON(text: string): SearchAllResultsUserAction | undefined {
    return readSearchAll(text, SearchAllResultsUserAction);
  }
}
