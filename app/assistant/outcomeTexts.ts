import { type bot, type model, state, util } from 'vkcore';
import { say } from '../i18n/saving.ts';
import { getLayout, ViewTypes } from '../layout/viewConstructor.ts';
import { isEmpty } from '../templates/record.ts';
import { formatAmount, getFormattedItemValue } from '../templates/values/formatValue.ts';
import { CREATE_BACK, CREATE_ISSUED, CREATE_SAVE, EDIT_BACK, EDIT_SAVE } from '../vocabulary/constants.ts';
import type { Labels } from './messageTexts.ts';
import { getTranslatedText } from './texts.ts';

const createdTexts = ['VK_CREATE_SUCCESS', 'VK_CREATE_CHILD_SUCCESS'] as const;
const outcomeTexts: Readonly<Partial<Record<string, readonly [record: string, child: string]>>> = {
  [CREATE_SAVE]: createdTexts,
  [CREATE_ISSUED]: createdTexts,
  [CREATE_BACK]: ['VK_CANCEL_CREATE', 'VK_CREATE_CHILD_CANCELLED'],
  [EDIT_SAVE]: ['VK_EDIT_SUCCESS', 'VK_EDIT_CHILD_SUCCESS'],
  [EDIT_BACK]: ['VK_CANCEL_UPDATE', 'VK_EDIT_CHILD_CANCELLED'],
};

/** Describes whether a record or child item was saved. Undefined for other messages. */
export function getCommitOutcomeMessage(message = '', record: Labels, child: Labels | undefined): string | undefined {
  const [recordText, childText] = outcomeTexts[message] ?? [];
  if (!recordText || !childText) return undefined;
  return child
    ? getTranslatedText(childText, { CHILD_OBJ_TYPE: child.one, PARENT_TYPE: record.one })
    : getTranslatedText(recordText, { OBJ_TYPE: record.one });
}

/** Whether the server hasn't received all changes of the record yet. */
function isPending(row: model.Row): boolean {
  const key = row.getPrimaryKeyValue();
  const queue = state.store.getState().ptq.transactions?.data ?? [];
  return util.Utility.isLocalPrimaryKey(key) || queue.some(({ primaryKey }) => util.isSameKey(primaryKey, key));
}

/** Says that the changes of the record will sync. Undefined if the server already has them. */
export const getPendingMessage = (row: model.Row | undefined): string | undefined =>
  row && isPending(row) ? say('errorMessages.SAVE_WAITS') : undefined;

/** Returns the messages of the company's scripts that ran when a record was saved. */
export const readOutcomeMessages = ({ scriptOutcomeMessages: messages }: bot.MessageUserAction): readonly string[] =>
  (Array.isArray(messages) ? messages : []).flatMap((outcome: unknown) => {
    const text: unknown = typeof outcome === 'object' && outcome !== null && Reflect.get(outcome, 'message');
    return typeof text === 'string' && text ? [text] : [];
  });

interface DisplayField {
  readonly name: string;
  readonly rawDisplayType: string;
  /** Field that contains the currency of an amount. */
  readonly currencyField?: string;
}

const isField = (value: unknown): value is DisplayField =>
  typeof value === 'object' && value !== null && 'name' in value && 'rawDisplayType' in value;

/**
 * Returns how the record's page shows a field, such as "currency" for an amount. Undefined if the page doesn't contain
 * the field.
 */
export async function findDisplayField(
  { resource, field }: bot.RequestedFieldUserAction,
  row: model.Row | undefined,
): Promise<DisplayField | undefined> {
  const page = resource && row ? await getLayout(resource, ViewTypes.DETAIL, row) : undefined;
  const sections = Array.isArray(page) ? page : [];
  const fields = sections.flatMap((section) =>
    section.kind === 'collection' || section.kind === 'card' ? Object.values(section).flat() : [],
  );
  return fields.filter(isField).find(({ name }) => name === field);
}

/** Answers a question about a field. */
export function getFieldValueMessage(
  action: bot.RequestedFieldUserAction,
  labels: Labels | undefined,
  displayType = action.fieldType ?? '',
  currency?: unknown,
): string {
  const { fieldLabel, fieldValue, isLov, isPercent, lovMeaning, company } = action;
  if (!fieldLabel) return getTranslatedText('VK_GET_FIELD_INVALID');
  if (isEmpty(fieldValue)) {
    const OBJ_TYPE = labels?.one ?? action.resourceSingular ?? '';
    return getTranslatedText('VK_GET_FIELD_NO_VALUE', { FIELD_NAME: fieldLabel, OBJ_TYPE });
  }
  // The page can show the value as an icon, but the answer needs its text.
  const meaning = isLov ? lovMeaning : undefined;
  const amount = currency ? formatAmount(fieldValue, currency) : undefined;
  // Lists leave out the user's own name as the owner.
  const format = isPercent ? 'percentInt' : displayType === 'otherOwner' ? '' : displayType;
  const formattedValue = meaning ?? amount ?? getFormattedItemValue(format, fieldValue);
  const values = { FIELD_NAME: fieldLabel, FIELD_VALUE: String(formattedValue) };
  return company
    ? getTranslatedText('VK_GET_FIELD_WITH', { ...values, COMPANY: company })
    : getTranslatedText('VK_GET_FIELD', values);
}

const { VKCoreErrorCode: Code } = util;

const failureTexts: Readonly<Partial<Record<string, readonly string[]>>> = {
  [Code.PERMISSION_DENIED]: ['VK_ERROR_ACCESS_DENIED', 'VK_ERROR_SEE_ADMIN'],
  [Code.BOT_ACCESS_ERROR]: ['VK_ERROR_ACCESS_DENIED', 'VK_ERROR_SEE_ADMIN'],
  [Code.REMOTE_FETCH_FAILED]: ['VK_ERROR_UNREACHABLE'],
  [Code.BOT_OFFLINE]: ['VK_1901_ERROR'],
  [Code.BOT_INVALID_FOLLOWUP_APPT_CONTEXT]: ['VK_ERROR_FUTURE_APPOINTMENT'],
  [Code.BOT_UNKOWN_ROW_SELECTION]: ['VK_ERROR_SELECTION'],
  [Code.BOT_UNKOWN_DID_YOU_MEAN_SELECTION]: ['VK_ERROR_SELECTION'],
  [Code.BOT_INVALID_FOLLOWUP_TYPE]: ['VK_ERROR_SELECTION'],
  [Code.BOT_UNSUPPORTED_REQUEST]: ['VK_ERROR_HELP_TOPICS'],
  [Code.BOT_UNKOWN_REQUEST]: ['VK_NEED_SALESOBJ_DETAILS'],
};

/** Describes an error. The text is only specific if the user can do something about it. */
export function getFailureMessage(errorCode: string): string {
  const isNetwork = util.NetworkErrorCodes.some((code) => code === errorCode);
  const keys = failureTexts[errorCode] ?? [isNetwork ? 'VK_ERROR_UNREACHABLE' : 'TBQ_ERROR_UNK'];
  return keys.map((key) => getTranslatedText(key)).join(' ');
}
