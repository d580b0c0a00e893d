import { bot, screens } from 'vkcore';
import { say } from '../i18n/homeCards.ts';
import { getBotLanguage } from '../i18n/localisation.ts';
import { getEnglishLocale } from '../i18n/textLocale.ts';
import { findTranslation } from '../i18n/translate.ts';
import { getTranslatedText } from './texts.ts';

type Param = Pick<NonNullable<bot.DynamicParamsResponseType['dynamicParams']>[number], 'id' | 'operator' | 'value'>;
type Rows = readonly { get(name: string): unknown }[];

const dayLength = 86_400_000;

/** Whether a condition leaves out the records that are closed or completed. */
export const isOpenCondition = ({ id, operator, value }: Param): boolean =>
  id === 'StatusCode' && (operator === 'notequals' || (operator === 'equals' && value === 'OPEN'));

/** Parses a date. If it has no time, it's a local date. Undefined for placeholders such as "[$sysdate]". */
function readDate(value: unknown): Date | undefined {
  const text = String(value ?? '');
  const [, year, month, date] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text) ?? [];
  const parsed = year
    ? new Date(Number(year), Number(month) - 1, Number(date))
    : new Date(text.replace(/([+-]\d\d)(\d\d)$/, '$1:$2'));
  return Number.isNaN(parsed.getTime()) ? undefined : parsed;
}

function showDate(value: unknown): string {
  const date = readDate(value);
  const format = { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' } as const;
  if (!date) return '';
  const language = getBotLanguage();
  return new Intl.DateTimeFormat(language === 'en' ? getEnglishLocale() : language, format).format(date);
}

const showNumber = (value: unknown): string => {
  const language = getBotLanguage();
  return new Intl.NumberFormat(language === 'en' ? getEnglishLocale() : language).format(Number(value));
};

const spanOf = ({ operator, value }: Param): readonly [string, string] | undefined => {
  const [start, end] = operator === 'between' ? String(value).split('::') : [];
  return start && end && showDate(start) && showDate(end) ? [start, end] : undefined;
};

/** Returns a date and time without the part after the seconds. Undefined if there's no such part. */
const withoutFraction = (value: unknown): string | undefined =>
  typeof value === 'string' && value.length > 19 ? value.slice(0, 19) : undefined;

/** Returns the start and end of each appointment that has both, by start. These texts can be compared. */
function getTimes(rows: Rows): readonly (readonly [start: string, end: string])[] {
  const times = rows.flatMap((row) => {
    const [start, end] = [withoutFraction(row.get('ActivityStartDate')), withoutFraction(row.get('ActivityEndDate'))];
    return start && end ? [[start, end] as const] : [];
  });
  return times.sort(([one], [other]) => (one < other ? -1 : 1));
}

/**
 * Describes the dates and amounts by which records were found, except those that the answer already mentions. Undefined
 * if there are none.
 */
export function conditionsMessage(params: readonly Param[], mentionsDate: boolean): string | undefined {
  const conditions = params.flatMap(({ id, operator, value }) => {
    const limits = operator === 'between' ? String(value).split('::') : [value];
    const isDate = id.endsWith('Date');
    // Keys are numbers, too, but only amounts are compared.
    const isAmount = !isDate && operator !== 'equals' && limits.every((limit) => Number(limit) > 0);
    if (isDate ? mentionsDate || !limits.every(readDate) : !isAmount) return [];
    const [FROM = '', TO = FROM] = limits.map(isDate ? showDate : showNumber);
    const OPERATOR = operator === 'between' && FROM === TO ? 'equals' : operator;
    return [getTranslatedText(isDate ? 'VK_CONDITION_DATE' : 'VK_CONDITION_AMOUNT', { OPERATOR, FROM, TO })];
  });
  return conditions.length > 0 ? getTranslatedText('VK_CONDITIONS', { CONDITIONS: conditions.join(', ') }) : undefined;
}

/** Describes the next appointment, or the current one. */
export function currentNextAptMessages(rows: Rows, kind: string | undefined): string | undefined {
  const COUNT = rows.length;
  if (kind === 'currentAppointment') return getTranslatedText('VK_APPT_CURRENT', { COUNT });
  if (kind !== 'nextAppointment') return undefined;
  const times = getTimes(rows);
  if (new Set(times.map(String)).size <= 1) return getTranslatedText('VK_APPT_NEXT', { COUNT });
  const isOverlapping = times.some(([, end], index) => (times[index + 1]?.[0] ?? end) < end);
  return getTranslatedText('VK_APPT_NEXT_CONFLICT', { COUNT, OVERLAP: isOverlapping ? 'yes' : 'no' });
}

/**
 * Describes the pipeline, which consists of the records on the home page's card. The card's own text says which ones
 * these are, such as those closing in 30 days.
 */
export async function pipelineMessage(COUNT: number): Promise<string> {
  const cards = (await screens.HomePageCardsLoader.getInstance().getHomeQueries()) ?? [];
  const card = cards.find(({ resource, type }) => resource === 'opportunities' && type !== 'visualization');
  const allOpen = say('home.OPEN_PIPELINE');
  const footer = findTranslation(card?.labelIds?.footer ?? '') ?? allOpen;
  const PERIOD = footer === allOpen ? 'none' : footer.charAt(0).toLowerCase() + footer.slice(1);
  return getTranslatedText('VK_PIPELINE', { COUNT, PERIOD });
}

/**
 * Describes opportunities that close in a period from the company's list. Undefined if there's no such period, or if
 * it's "all".
 */
export async function closePeriodLOVMessage(
  objectName: string,
  params: readonly Param[],
  COUNT: number,
): Promise<string | undefined> {
  const period = params.find(({ id }) => id === 'ClosePeriod');
  if (!period) return undefined;
  const periods = await bot.BotLovProvider.getInstance().getLov(objectName, 'ClosePeriod');
  const meaning = periods.find(({ LookupCode }) => LookupCode === period.value)?.Meaning;
  const PERIOD = typeof meaning === 'string' ? meaning.toLowerCase() : '';
  return PERIOD && PERIOD !== 'all' ? getTranslatedText('VK_OPPTY_CLOSING_IN', { COUNT, PERIOD }) : undefined;
}

function describeClosing(param: Param, COUNT: number): string | undefined {
  const span = spanOf(param);
  if (span) {
    const [DATE_START, DATE_END] = span.map(showDate);
    return getTranslatedText('VK_OPPTY_CLOSING_BETWEEN', { COUNT, DATE_START, DATE_END });
  }
  const DATE = showDate(param.value);
  if (!DATE) return undefined;
  if (param.operator === 'equals') return getTranslatedText('VK_OPPTY_CLOSING_IN', { COUNT, PERIOD: DATE });
  if (param.operator === 'lt') return getTranslatedText('VK_OPPTY_CLOSING_BEFORE', { COUNT, DATE });
  return param.operator === 'gt' ? getTranslatedText('VK_OPPTY_CLOSING_AFTER', { COUNT, DATE }) : undefined;
}

function describeDue(param: Param, COUNT: number, kind: string | undefined, now: number): string | undefined {
  const span = spanOf(param);
  if (span) {
    const [DATE_START, DATE_END] = span.map(showDate);
    return getTranslatedText('VK_TASK_DUE_BETWEEN', { COUNT, DATE_START, DATE_END });
  }
  const date = readDate(param.value);
  const isPast = param.value === '[$sysdate]' || (date && date.getTime() <= now);
  if (param.operator === 'lt' && (kind === 'overdueTasks' || isPast)) {
    return getTranslatedText('VK_TASK_OVERDUE', { COUNT });
  }
  if (!date) return undefined;
  const keys: Readonly<Record<string, string>> = {
    lt: 'VK_TASK_DUE_BEFORE',
    equals: 'VK_TASK_DATE',
    gt: 'VK_TASK_DUE_AFTER',
  };
  const key = keys[param.operator];
  return key && getTranslatedText(key, { COUNT, DATE: showDate(param.value) });
}

function describeDays(start: unknown, end: unknown, COUNT: number): string | undefined {
  const [from, to] = [readDate(start), readDate(end)];
  if (!from || !to) return undefined;
  const length = to.getTime() - from.getTime();
  // A day can also end with its last millisecond.
  const isOneDay = length === dayLength || length === dayLength - 1;
  return isOneDay
    ? getTranslatedText('VK_APPT_LIST_DATE', { COUNT, DATE: showDate(start) })
    : getTranslatedText('VK_APPT_LIST_RANGE', { COUNT, DATE_START: showDate(start), DATE_END: showDate(end) });
}

/** Describes the dates by which records were found. Undefined if they were found in other ways. */
export function dynamicParamMessage(
  objectName: string,
  params: readonly Param[],
  COUNT: number,
  kind?: string,
  now = Date.now(),
): string | undefined {
  const find = (id: string) => params.find((param) => param.id === id);
  const isOnly = (id: string, operator: string) => params.length === 1 && find(id)?.operator === operator;
  const dateParams = { opportunities: find('EffectiveDate'), tasks: find('DueDate') };
  if (objectName === 'opportunities' && dateParams.opportunities)
    return describeClosing(dateParams.opportunities, COUNT);
  if (objectName === 'tasks' && dateParams.tasks) return describeDue(dateParams.tasks, COUNT, kind, now);
  // "My tasks" are the open ones, and "my appointments" those ahead.
  if (objectName === 'tasks' && isOnly('StatusCode', 'notequals')) return getTranslatedText('VK_TASK_OPEN', { COUNT });
  if (objectName !== 'appointments') return undefined;
  if (isOnly('ActivityEndDate', 'gte')) return getTranslatedText('VK_APPT_AHEAD', { COUNT });
  const [start, end, startRange] = [find('StartDtRFAttr'), find('EndDtRFAttr'), find('ActivityStartDate')];
  if (start && end) return describeDays(start.value, end.value, COUNT);
  const span = startRange && spanOf(startRange);
  return span && describeDays(...span, COUNT);
}
