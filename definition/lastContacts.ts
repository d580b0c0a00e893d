import { toServerTime } from './demo/calendar.ts';

type FindRecords = (resource: string) => readonly Readonly<Record<string, unknown>>[] | undefined;

/** Returns the start of an activity. For a whole day, returns a time that is on that day from Hawaii to New Zealand. */
const startOf = ({ ActivityStartDate: start, ActivityEndDate: end }: Readonly<Record<string, unknown>>) =>
  /T00:00:00/.test(String(start)) && /T23:59:59/.test(String(end)) ? `${String(start).slice(0, 10)}T10:00:00Z` : start;

/**
 * Returns the time of the last contact with each account, by the account's key. These contacts count: calls that reached
 * somebody, emails, and completed call reports and appointments. Those after today are only planned.
 */
export function findLastContacts(find: FindRecords): ReadonlyMap<string, string> {
  const recordsOf = (resource: string) => find(resource) ?? [];
  // The outcome of a call is stored separately.
  const outcomes = recordsOf('wrapUps').filter(({ ResolutionCd }) => ResolutionCd !== 'NOT_REACHED');
  const reachedCalls = new Set(outcomes.map(({ InteractionId }) => String(InteractionId)));
  const contacts = [
    ...recordsOf('interactions')
      .filter(({ InteractionId }) => reachedCalls.has(String(InteractionId)))
      .map(({ AccountPartyId, StartTime }) => [AccountPartyId, StartTime]),
    ...recordsOf('conversationMessages').map(({ AccountPartyId, SentDate }) => [AccountPartyId, SentDate]),
    ...recordsOf('activities')
      .filter(({ ActivityFunctionCode, StatusCode }) => ActivityFunctionCode !== 'TASK' && StatusCode === 'COMPLETE')
      .map((activity) => [activity.AccountId, startOf(activity)]),
  ];
  const endOfToday = new Date().setUTCHours(24, 0, 0, 0);
  const lastContacts = new Map<string, string>();
  for (const [account, time] of contacts) {
    const moment = new Date(String(time));
    if (!account || !(moment.getTime() < endOfToday)) continue;
    const previous = lastContacts.get(String(account)) ?? '';
    const current = toServerTime(moment);
    if (current > previous) lastContacts.set(String(account), current);
  }
  return lastContacts;
}
