import { util } from 'vkcore';
import type { Values } from '../record.ts';
import { readPendingRecords } from './pendingRecords.ts';

/** Attributes with the account and the time of a contact, by object type. */
const attributes: Readonly<Record<string, readonly [account: string, time: string] | undefined>> = {
  interactions: ['AccountPartyId', 'StartTime'],
  conversationMessages: ['AccountPartyId', 'SentDate'],
  callReports: ['AccountId', 'ActivityStartDate'],
  appointments: ['AccountId', 'ActivityStartDate'],
};

/**
 * Returns the time of the last contact with an account that the server doesn't know about yet: a call that reached
 * somebody, an email, or a completed call report or appointment. Until then, the account's own date and suggestions to
 * contact it are outdated.
 */
export function findPendingContact(account: unknown): string | undefined {
  const records = readPendingRecords();
  // The outcome of a call is saved separately.
  const reachedCalls = records.flatMap(({ objectType, after }) =>
    objectType === 'wrapUps' && after && after.ResolutionCd !== 'NOT_REACHED' ? [after.InteractionId] : [],
  );
  const findTime = (objectType: string, values: Values = {}): number | undefined => {
    const [accountName = '', timeName = ''] = attributes[objectType] ?? [];
    const isComplete =
      objectType === 'interactions'
        ? reachedCalls.some((key) => util.isSameKey(key, values.InteractionId))
        : objectType === 'conversationMessages' || values.StatusCode === 'COMPLETE';
    const time = Date.parse(String(values[timeName]));
    const isUntilToday = time < new Date().setHours(24, 0, 0, 0);
    return isComplete && isUntilToday && util.isSameKey(values[accountName], account) ? time : undefined;
  };
  const times = records.flatMap(({ objectType, before, after }) => {
    const time = findTime(objectType, after);
    return time === undefined || time === findTime(objectType, before) ? [] : time;
  });
  return times.length > 0 ? new Date(Math.max(...times)).toISOString() : undefined;
}

/** Returns the date of the last contact with an account, including those that the server doesn't know yet. */
export function showLastContact(value: unknown, account: unknown): unknown {
  const pending = findPendingContact(account);
  return pending && !(Date.parse(String(value)) > Date.parse(pending)) ? pending : value;
}
