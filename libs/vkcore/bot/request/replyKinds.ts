import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotEntity } from '../contract/vocabulary.ts';

/** The answer to a reply. Undefined if the sentence doesn't reply to the question. */
export type Answer = Promise<BotQueryResult | undefined>;

/** Entities in a sentence that only names somebody. */
export const nameEntities: readonly string[] = [
  BotEntity.VK_RECORD_NAME,
  BotEntity.VK_PRONOUNS,
  BotEntity.NEW_VALUE_ENTITY,
  BotEntity.STOPWORDS_ENTITY,
];

/** Whether the user only says a name, a type or a value, and doesn't ask for anything. */
export const isReply = ({
  intentType,
  hasRequestWords,
  child,
  isFieldQuery,
  method,
  pronoun,
}: BotQueryRequest): boolean =>
  intentType === undefined ||
  ['REPLY', 'SELECT'].includes(intentType) ||
  (intentType === 'GET_SALES_RECORDS' && !hasRequestWords && !child && !isFieldQuery && method === 'GET' && !pronoun);

/** Whether the user only says a type in the singular, as in "the account". */
export const isTypeOnly = ({ botResource, recordName, parentRecordName, params }: BotQueryRequest): boolean =>
  botResource?.isSingular === true && !recordName && !parentRecordName && params.length === 0;

/** Whether the user changes the new record that they are asked to save, as in "make it Friday" or "for Helen Power". */
export const isCorrection = ({ method, resource, index, intentType, ...names }: BotQueryRequest): boolean =>
  (method === 'UPDATE'
    ? !names.parentRecordName
    : intentType === 'FILTER_SALES_RECORDS' && (names.parentRecordName ?? names.pronoun) !== undefined) &&
  !names.recordName &&
  !resource &&
  index < 0;
