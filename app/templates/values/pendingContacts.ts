import { state, util } from 'vkcore';

/** Attributes with the customer and the time of a contact, by the type of its record. */
const attributes: Readonly<Record<string, readonly [account: string, time: string] | undefined>> = {
  interactions: ['AccountPartyId', 'StartTime'],
  conversationMessages: ['AccountPartyId', 'SentDate'],
  callReports: ['AccountId', 'ActivityStartDate'],
  appointments: ['AccountId', 'ActivityStartDate'],
};

/**
 * Returns the time of the last call, email or visit that the user has logged for an account, if the server doesn't know
 * about it yet. Until then, the account's own date and suggestions to contact it are outdated.
 */
export function findPendingContact(account: unknown): string | undefined {
  const writes = state.store.getState().ptq.transactions?.data ?? [];
  // The outcome of a call is saved after the call. Until then, the customer may not have been reached.
  const reachedCalls = writes.flatMap(({ objectType, row }) =>
    objectType === 'wrapUps' && row?.get('ResolutionCd') !== 'NOT_REACHED' ? [row?.get('InteractionId')] : [],
  );
  const times = writes.flatMap(({ objectType, row }) => {
    const [accountName, timeName] = attributes[objectType] ?? [];
    if (!row || !accountName || !timeName || !util.isSameKey(row.get(accountName), account)) return [];
    const hasTakenPlace =
      objectType === 'interactions'
        ? reachedCalls.some((key) => util.isSameKey(key, row.getPrimaryKeyValue()))
        : (row.get('StatusCode') ?? 'COMPLETE') === 'COMPLETE';
    const time = row.get(timeName);
    return hasTakenPlace && typeof time === 'string' ? time : [];
  });
  return times.toSorted((one, other) => Date.parse(one) - Date.parse(other)).at(-1);
}

/** Returns the date of the last contact with an account, including those that the server doesn't know yet. */
export function showLastContact(value: unknown, account: unknown): unknown {
  const pending = findPendingContact(account);
  return pending && !(Date.parse(String(value)) > Date.parse(pending)) ? pending : value;
}
