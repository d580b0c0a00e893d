/*
 * Turns user actions into values for storage, and stored text back into user actions and response
 * types. The stored `type` picks a reader from one of two tables, and the reader gets the whole
 * text. Questions about a record take another path: their row is swapped for its own export under
 * `rowsExport` and rebuilt before the action is. Export and import must therefore agree on that
 * key and on the names of the other values.
 */
import { importRow } from '../../definition/importRow.ts';
import {
  type BotResponseType,
  DynamicParamsResponseType,
  KeywordSearchResponseType,
  NoActionMessageResponseType,
  PredefinedQueryResponseType,
  SavedSearchResponseType,
} from '../contract/responseTypes.ts';
import { parseStored, pick } from '../contract/stored.ts';
import {
  type BotUserAction,
  ConfirmCancelUserAction,
  ConfirmCommitCreateNoResponseUserAction,
  ConfirmCommitCreateUserAction,
  ConfirmContextUserAction,
  ConfirmFollowUpTypeUserAction,
  CreateFieldInputUserAction,
  CreateUserAction,
  DidYouMeanUserAction,
  EditUserAction,
  HelpMessageUserAction,
  MessageUserAction,
  PickOneUserAction,
  PromptUserAction,
  RequestedFieldUserAction,
  SearchAllResultsUserAction,
  StartNewSearchUserAction,
} from '../contract/userActions.ts';
import { BotResponseTypes, BotUserActionType } from '../contract/vocabulary.ts';

const { CONFIRM_COMMIT_CREATE, CONFIRM_CONTEXT, CONFIRM_FOLLOWUP_TYPE } = BotUserActionType;

type Reader<Result> = (text: string) => Result | undefined;

/**
 * The three types of questions with a record are left out, since `importUserAction` builds them
 * from an imported row. Readers are called as members of this table, so a `fromJSON` added here
 * can't use `this` to reach its class.
 */
const userActions: Readonly<Partial<Record<string, Reader<BotUserAction>>>> = {
  [BotUserActionType.PICK_ONE]: PickOneUserAction.fromJSON,
  [BotUserActionType.CREATE]: CreateUserAction.fromJSON,
  [BotUserActionType.EDIT]: EditUserAction.fromJSON,
  [BotUserActionType.PROMPT]: PromptUserAction.fromJSON,
  [BotUserActionType.PROMPT_REPEAT]: PromptUserAction.fromJSON,
  [BotUserActionType.DID_YOU_MEAN]: DidYouMeanUserAction.fromJSON,
  [BotUserActionType.MESSAGE]: MessageUserAction.fromJSON,
  [BotUserActionType.DISPLAY_MESSAGE]: MessageUserAction.fromJSON,
  [BotUserActionType.CREATE_FIELD_INPUT]: CreateFieldInputUserAction.fromJSON,
  [BotUserActionType.CONFIRM_CANCEL]: ConfirmCancelUserAction.fromJSON,
  [BotUserActionType.CONFIRM_COMMIT_CREATE_NO_RESPONSE]: ConfirmCommitCreateNoResponseUserAction.fromJSON,
  [BotUserActionType.SEARCH_ALL_RESULTS]: SearchAllResultsUserAction.fromJSON,
  [BotUserActionType.REQUESTED_FIELD]: RequestedFieldUserAction.fromJSON,
  [BotUserActionType.HELP_MESSAGE]: HelpMessageUserAction.fromJSON,
  [BotUserActionType.START_NEW_SEARCH]: StartNewSearchUserAction.fromJSON,
};

const responseTypes: Readonly<Partial<Record<string, Reader<BotResponseType>>>> = {
  [BotResponseTypes.SAVED_SEARCH]: SavedSearchResponseType.fromJSON,
  [BotResponseTypes.KEYWORD_SEARCH]: KeywordSearchResponseType.fromJSON,
  [BotResponseTypes.DYNAMIC_PARAMS]: DynamicParamsResponseType.fromJSON,
  [BotResponseTypes.NO_ACTION_MESSAGE]: NoActionMessageResponseType.fromJSON,
  [BotResponseTypes.PREDEFINED_QUERY]: PredefinedQueryResponseType.fromJSON,
};

/** Returns a copy that can be stored as JSON, including the record of a question. */
export function exportUserAction(action: BotUserAction): object {
  if (action instanceof ConfirmCommitCreateUserAction) {
    // Takes the row out of the copied values, so that only its export is stored. Without a row,
    // there's no `rowsExport` key.
    const { parentRow, ...values } = action;
    return parentRow ? { ...values, rowsExport: parentRow.export() } : values;
  }
  if (action instanceof ConfirmContextUserAction || action instanceof ConfirmFollowUpTypeUserAction) {
    const { row, ...values } = action;
    return row ? { ...values, rowsExport: row.export() } : values;
  }
  return action;
}

/** Returns undefined if the text is neither a question nor a message. */
export async function importUserAction(text: string): Promise<BotUserAction | undefined> {
  const stored = parseStored(text, 'Unable to parse bot_user_action ');
  if (!stored) return undefined;
  // Runs before the type is looked at. If it rejects, the whole import does, even for an action
  // without a row.
  const row = await importRow(stored.rowsExport);
  switch (stored.type) {
    case CONFIRM_COMMIT_CREATE:
      // Assigning to a new instance keeps the class, which `exportUserAction` tests with
      // `instanceof` when the action is stored again. A new property must be added to the picked
      // names, or it's exported but lost on import.
      return Object.assign(new ConfirmCommitCreateUserAction(CONFIRM_COMMIT_CREATE), {
        ...pick(stored, ['commitType', 'resource', 'child', 'fields', 'unlinkedNames', 'suggestedCustomer']),
        parentRow: row,
      });
    case CONFIRM_CONTEXT:
      return Object.assign(new ConfirmContextUserAction(CONFIRM_CONTEXT), {
        ...pick(stored, ['contextResource', 'key', 'resource', 'child']),
        row,
      });
    case CONFIRM_FOLLOWUP_TYPE:
      return Object.assign(new ConfirmFollowUpTypeUserAction(CONFIRM_FOLLOWUP_TYPE), {
        ...pick(stored, ['repeatCount', 'invalid']),
        row,
      });
    default:
      // Passes on the text, not `stored`, because readers expect a string. A type without a reader
      // gives undefined instead of an error.
      return userActions[String(stored.type)]?.(text);
  }
}

export function importResponseType(text: string): BotResponseType | undefined {
  const stored = parseStored(text, 'Unable to parse bot_response_type ');
  // Needs no await, since there's no row to rebuild.
  return stored && responseTypes[String(stored.type)]?.(text);
}
