import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toInstant } from '../../util/dates.ts';
import { type BotContext, type Mention, Mentions, rowsOf } from '../context/mentions.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { Period } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { valuesOf } from '../language/entities.ts';

const DAY = 24 * 60 * 60 * 1000;
const dateAttributes = ['ActivityStartDate', 'StartTime', 'DueDate', 'EffectiveDate'];

/** Records that have a day on which users plan others. */
export const planTypes: readonly string[] = ['appointments', 'tasks'];

/** Returns the time at which a record begins or is due. */
export const dateOf = (row: Row | undefined): number | undefined =>
  dateAttributes.map((name) => toInstant(row?.get(name))).find((time) => time > 0);

export const toDay = (time: number): Period => ({
  startDate: new Date(time).setHours(0, 0, 0, 0),
  endDate: new Date(time).setHours(24, 0, 0, -1),
});

/** Returns the day, week or other period that a request has named. */
function findNamedPeriod({ request }: BotContext): Period | undefined {
  const [period] = valuesOf(request.values, BotEntity.DATE_ENTITY, BotEntity.DURATION_ENTITY);
  return isObject(period) ? { startDate: Number(period.startDate), endDate: Number(period.endDate) } : undefined;
}

const isUpToDay = ({ startDate, endDate }: Period): boolean => endDate - startDate <= DAY;

/** Returns the period that a request about the user's plans has named. For new and changed records, it's their day. */
function findPeriodOfPlan(context: BotContext): Period | undefined {
  const period = findNamedPeriod(context);
  if (!period || !planTypes.includes(context.response.resource ?? '')) return undefined;
  const date = context.request.method === 'GET' ? undefined : dateOf(rowsOf(context)[0]);
  return date === undefined ? period : toDay(date);
}

/** Returns the new record for which the assistant still asks something, as in "book a visit with her on Friday". */
function findUnfinished(): readonly BotContext[] {
  const pending = BotConversationHandler.getInstance().getLastConversation();
  const asked = pending?.contextRequest ?? pending?.request;
  if (asked?.method !== 'CREATE') return [];
  return [{ request: asked, response: Object.assign(new BotQueryResult(), { resource: asked.resource }) }];
}

const isReminder = ({ request, response }: BotContext): boolean =>
  request.method !== 'GET' && response.resource === 'tasks';

/**
 * Returns the period for which the user is planning: the one that was named last, in a question, an appointment or a reminder.
 * Reports, calls and messages don't change it. For a visit, a reminder's day only counts if no other was named. `isPossible`
 * can leave out a day, such as today if the time is over.
 */
export function findPlannedPeriod(isForVisit = false, isPossible = (_: Period): boolean => true): Period | undefined {
  const contexts = [...Mentions.getInstance().contexts, ...findUnfinished()];
  const others = isForVisit ? contexts.filter((context) => !isReminder(context)) : contexts;
  const periods = [others, contexts]
    .map((each) => each.flatMap((context) => findPeriodOfPlan(context) ?? []))
    .find((each) => each.length > 0);
  return periods?.findLast((period) => !isUpToDay(period) || (period.endDate > Date.now() && isPossible(period)));
}

/** Returns the day for which the user is planning, or the part of it. Undefined if the last period is longer. */
export function findPlannedDay(...conditions: Parameters<typeof findPlannedPeriod>): Period | undefined {
  const period = findPlannedPeriod(...conditions);
  return period && isUpToDay(period) ? period : undefined;
}

/** Whether a new visit without a day could be on any of several, as after "what's on next week". */
export function isDayUnclear(): boolean {
  const period = findPlannedPeriod(true);
  return period !== undefined && !isUpToDay(period) && period.startDate > Date.now();
}

/** Whether the user has just reported on a call or visit of today. */
const isNewReport = ({ how, contexts }: Mention): boolean =>
  how === 'saved' &&
  contexts
    .flatMap(rowsOf)
    .some((row) => row._getResourceName() === 'callReports' && Number(dateOf(row)) >= toDay(Date.now()).startDate);

/**
 * Returns the day that "that day" means: that of the last question, record or list with a date. Undefined if a list has
 * several days. A report that was made just now is only meant if nothing else has a date. With `isPlan`, it can't be the
 * day on which a deal closes, or on which a call was made.
 */
export function findThatDay(isPlan = false): Period | undefined {
  const { agenda } = Mentions.getInstance();
  const isMeant = (type = '') => (isPlan ? planTypes.includes(type) : !['accounts', 'contacts'].includes(type));
  // A deal's date only counts if the user has asked for it.
  const isUnasked = ({ request, response }: BotContext) =>
    ['opportunities', 'leads'].includes(response.resource ?? '') &&
    !request.requestedFields.some(({ id }) => id.endsWith('Date'));
  const findDay = ({ contexts }: Mention): readonly Period[] => {
    const dated = contexts.filter((context) => isMeant(context.response.resource) && !isUnasked(context));
    const asked = dated.filter(({ request }) => request.method === 'GET');
    const named = asked.flatMap((context) => findNamedPeriod(context) ?? []).find(isUpToDay);
    const days = dated.flatMap(rowsOf).flatMap((row) => dateOf(row) ?? []);
    return named ? [named] : days.map(toDay);
  };
  const others = agenda.filter((each) => !isNewReport(each));
  const days = [others, agenda].map((each) => each.map(findDay).findLast((found) => found.length > 0));
  const [first, ...rest] = days.find((found) => found !== undefined) ?? [];
  return rest.every(({ startDate }) => startDate === first?.startDate) ? first : undefined;
}

/**
 * Returns the day that the last sentences have named, as in "log a call with Lucia, she's back on Monday". Undefined if an
 * answer was about another day ahead since.
 */
export function findNamedDay(): Period | undefined {
  const { day, since = [] } = Mentions.getInstance().namedDay ?? {};
  const isDated = (row: Row) => Number(dateOf(row)) > Date.now();
  const isOther = ({ how, contexts }: Mention) =>
    how === 'listed' || how === 'missing' || contexts.flatMap(rowsOf).some(isDated);
  return since.some(isOther) ? undefined : day;
}

/** Returns the type of the last record that has a time of day, which "and one with Helen at 2" has, too. */
export const findLastTimedType = (): string | undefined =>
  Mentions.getInstance()
    .records.map((row) => row._getResourceName())
    .find((type) => ['appointments', 'callReports'].includes(type));
