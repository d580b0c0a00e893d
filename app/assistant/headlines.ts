import { bot, screens, services } from 'vkcore';
import { say } from '../i18n/homeCards.ts';
import { getBotLanguage } from '../i18n/localisation.ts';
import { getEnglishLocale } from '../i18n/textLocale.ts';
import { toMidSentence } from '../i18n/toMidSentence.ts';
import { findTranslation } from '../i18n/translate.ts';
import { quote } from './resultTexts.ts';
import { getTranslatedText } from './texts.ts';

type Param = Pick<
  NonNullable<bot.DynamicParamsResponseType['dynamicParams']>[number],
  'id' | 'operator' | 'value' | 'words'
>;
type Rows = readonly { get(name: string): unknown }[];

/** Whether only open records meet a condition. "Not won" isn't such a condition, because lost deals meet it, too. */
export const isOpenCondition = ({ id, operator, value }: Param): boolean =>
  id === 'StatusCode' &&
  (operator === 'notequals'
    ? !['WON', 'LOST', 'NO_SALE', 'CANCELED'].includes(String(value))
    : ['OPEN', 'UNQUALIFIED,QUALIFIED', 'NOT_STARTED,IN_PROGRESS,ON_HOLD'].includes(String(value)));

/** Whether a condition leaves out canceled appointments, which nobody expects in a list. */
const leavesOutCanceled = ({ id, operator, value }: Param): boolean =>
  id === 'StatusCode' && operator === 'notequals' && value === 'CANCELED';

/** Parses a date. If it has no time, it's a local date. Also reads placeholders such as "[$sysdate]". */
function readDate(value: unknown): Date | undefined {
  const text = String(value ?? '');
  if (/^\[\$sysdate(?:time)?\]$/.test(text)) return new Date();
  const [, year, month, date] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text) ?? [];
  const parsed = year
    ? new Date(Number(year), Number(month) - 1, Number(date))
    : new Date(text.replace(/([+-]\d\d)(\d\d)$/, '$1:$2'));
  return Number.isNaN(parsed.getTime()) ? undefined : parsed;
}

function getLocale(): string {
  const language = getBotLanguage();
  return language === 'en' ? getEnglishLocale() : language;
}

const dayFormat = { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' } as const;
const timeFormat = { hour: 'numeric', minute: '2-digit' } as const;

function showDate(value: unknown): string {
  const date = readDate(value);
  return date ? new Intl.DateTimeFormat(getLocale(), dayFormat).format(date) : '';
}

/**
 * Formats a time range within a day, or a single minute. `to` can be a full minute, or the last millisecond before. Ranges
 * from or until midnight are described by their other end: "Mon, Jan 11, 2027, before 12:00 PM"
 */
function showHours(from: Date, to: Date): string {
  const format = new Intl.DateTimeFormat(getLocale(), { ...dayFormat, ...timeFormat });
  if (to.getTime() - from.getTime() <= 60_000) return format.format(from);
  const end = new Date(to.getTime() + 1);
  const isFromMidnight = from.getHours() + from.getMinutes() === 0;
  const isUntilMidnight = end.getDate() !== to.getDate();
  if (!isFromMidnight && !isUntilMidnight) return format.formatRange(from, end);
  return getTranslatedText(isFromMidnight ? 'VK_HOURS_BEFORE' : 'VK_HOURS_FROM', {
    DATE: new Intl.DateTimeFormat(getLocale(), dayFormat).format(from),
    TIME: new Intl.DateTimeFormat(getLocale(), timeFormat).format(isFromMidnight ? end : from),
  });
}

const showNumber = (value: unknown): string => new Intl.NumberFormat(getLocale()).format(Number(value));

const spanOf = ({ operator, value }: Param): readonly [string, string] | undefined => {
  const [start, end] = operator === 'between' ? String(value).split('::') : [];
  return start && end && showDate(start) && showDate(end) ? [start, end] : undefined;
};

/** Returns a date and time without the part after the seconds. Undefined if there's no such part. */
const withoutFraction = (value: unknown): string | undefined =>
  typeof value === 'string' && value.length > 19 ? value.slice(0, 19) : undefined;

/** Returns the start and end of each appointment that has both, sorted by start. These texts can be compared. */
function getTimes(rows: Rows): readonly (readonly [start: string, end: string])[] {
  const times = rows.flatMap((row) => {
    const [start, end] = [withoutFraction(row.get('ActivityStartDate')), withoutFraction(row.get('ActivityEndDate'))];
    return start && end ? [[start, end] as const] : [];
  });
  return times.sort(([one], [other]) => (one < other ? -1 : 1));
}

/** Date fields that users don't expect as a filter, so the answer has to name them. */
const unexpectedDates = ['CreationDate', 'LastContactDate'];

/** Amounts that users mean without naming them, as in "deals over 50k". */
const usualAmounts = ['Revenue', 'BudgetAmount'];

/** Whether amounts in different currencies were compared with the same number. */
export const mixesCurrencies = (params: readonly Param[], rows: Rows): boolean =>
  params.some(({ id }) => usualAmounts.includes(id)) && new Set(rows.map((row) => row.get('CurrencyCode'))).size > 1;

/** Finds the conditions for appointments that overlap with a period, as in "am I free on Friday at 2". */
function findPeriod(params: readonly Param[]) {
  const end = params.find(({ id, operator }) => id === 'ActivityEndDate' && operator.startsWith('gt'));
  const start = params.find(({ id, operator }) => id === 'ActivityStartDate' && operator.startsWith('lt'));
  const [from, limit] = [readDate(end?.value), readDate(start?.value)];
  // "Before the 12th" ends on the 11th.
  const to = start?.operator === 'lt' && limit ? new Date(limit.getTime() - 1) : limit;
  return start && end && from && to ? { params: [end, start], from, to } : undefined;
}

/**
 * Describes the conditions by which records were found, except dates that the answer already mentions. `searchText`
 * contains the words that were searched for. Undefined if there are no conditions.
 */
export async function conditionsMessage(
  objectName: string,
  params: readonly Param[],
  mentionsDate: boolean,
  searchText = '',
): Promise<string | undefined> {
  const type = (await services.MetadataProvider.getInstance()).findType(objectName);
  const period = mentionsDate ? undefined : findPeriod(params);
  const conditions = params.flatMap((param) => {
    const { id, operator, value, words } = param;
    if (words) return [`“${quote(words)}”`];
    if (period?.params.includes(param)) {
      const [FROM, TO = FROM] = showPeriod(period.from, period.to);
      const OPERATOR = TO === FROM ? 'equals' : 'between';
      return period.params[0] === param ? [getTranslatedText('VK_CONDITION_DATE', { OPERATOR, FROM, TO })] : [];
    }
    const limits = operator === 'between' ? String(value).split('::') : [value];
    const isDate = /(?:Date|Time)$/.test(id);
    const dateLabel = unexpectedDates.includes(id) ? type?.getAttribute(id)?.label : undefined;
    // With "equals", a number can also be the key of a record, which isn't an amount.
    const isNumber = operator !== 'equals' || type?.getAttribute(id)?.type === 'number';
    const isAmount = !isDate && isNumber && limits.every((limit) => limit !== true && Number(limit) > 0);
    if (isDate ? (mentionsDate && !dateLabel) || !limits.every(readDate) : !isAmount) return [];
    // "After December 30" would be wrong for an appointment later today.
    if (isDate && value === '[$sysdatetime]') {
      return [getTranslatedText(operator.startsWith('g') ? 'VK_CONDITION_TO_COME' : 'VK_CONDITION_PAST')];
    }
    const [FROM = '', TO = FROM] = limits.map(isDate ? showDate : showNumber);
    const OPERATOR = operator === 'between' && FROM === TO ? 'equals' : operator;
    const text = getTranslatedText(isDate ? 'VK_CONDITION_DATE' : 'VK_CONDITION_AMOUNT', { OPERATOR, FROM, TO });
    const amountLabel = isDate || usualAmounts.includes(id) ? undefined : type?.getAttribute(id)?.label;
    const label = dateLabel ?? amountLabel;
    return [label ? `${toMidSentence(label)} ${text}` : text];
  });
  const words = searchText && [`“${quote(searchText)}”`];
  // "No opportunities close this month" doesn't say that only open ones were searched. Some may have been won.
  const mentionsOpen = !(mentionsDate && objectName === 'opportunities');
  const values = await describeValues(objectName, params, mentionsOpen);
  const CONDITIONS = [...words, ...values, ...conditions].join(', ');
  return CONDITIONS ? getTranslatedText('VK_CONDITIONS', { CONDITIONS }) : undefined;
}

const listNames = (names: readonly string[]) => new Intl.ListFormat(getLocale(), { type: 'disjunction' }).format(names);

/**
 * Describes the values by which records were found, such as "status “Lost”". Leaves out the status of open records if
 * the answer already calls them open.
 */
async function describeValues(
  objectName: string,
  params: readonly Param[],
  mentionsOpen: boolean,
): Promise<readonly string[]> {
  const type = (await services.MetadataProvider.getInstance()).findType(objectName);
  const texts = params.map(async (param) => {
    const attribute = type?.getAttribute(param.id);
    const isNegated = param.operator === 'notequals';
    const hasValues = isNegated || ['equals', 'in', 'notnull'].includes(param.operator);
    // "Open" doesn't say that the leads aren't qualified.
    const isMentioned = mentionsOpen && !isNegated && isOpenCondition(param);
    if (!attribute || !hasValues || param.words || isMentioned || leavesOutCanceled(param)) return [];
    const FIELD_NAME = toMidSentence(attribute.label);
    if (param.operator === 'notnull') return [getTranslatedText('VK_CONDITION_ANY', { FIELD_NAME })];
    if (!attribute.lov) {
      const isName = attribute.type === 'string' && !isNegated;
      const value = String(param.value);
      const FIELD_VALUE = listNames(param.operator === 'in' ? value.split(',') : [value]);
      return isName ? [getTranslatedText('VK_CONDITION_VALUE', { FIELD_NAME, FIELD_VALUE })] : [];
    }
    const list = await bot.BotLovProvider.getInstance().getLov(objectName, param.id);
    const codes = String(param.value).split(',');
    const meanings = codes.flatMap((code) => list.find(({ LookupCode }) => LookupCode === code)?.Meaning ?? []);
    const FIELD_VALUE = listNames(meanings.map(String));
    return FIELD_VALUE
      ? [getTranslatedText(isNegated ? 'VK_CONDITION_NOT' : 'VK_CONDITION_VALUE', { FIELD_NAME, FIELD_VALUE })]
      : [];
  });
  return (await Promise.all(texts)).flat();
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
 * Describes opportunities that close in one of the company's periods. Undefined if the search has no period, or if it's
 * "all".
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

/** Returns the first and last day of a period, or only one text if it's on one day. */
function showPeriod(first: Date, to: Date): readonly [from: string, to?: string] {
  // "After the 10th" starts with the last moment of that day.
  const from = new Date(Math.ceil(first.getTime() / 60_000) * 60_000);
  // A day can end with its last millisecond, or with the beginning of the next one.
  const isOneDay = new Date(to.getTime() - 1).toDateString() === from.toDateString();
  if (!isOneDay) return [showDate(from), showDate(to)];
  const isWholeDay = from.getHours() === 0 && [0, 23].includes(to.getHours());
  // Includes the hours, because a free Friday afternoon doesn't mean that all of Friday is free.
  return [isWholeDay ? showDate(from) : showHours(from, to)];
}

function describeDays(first: Date | undefined, last: Date | undefined, COUNT: number): string | undefined {
  if (!first || !last) return undefined;
  const [DATE, DATE_END] = showPeriod(first, last);
  // Earlier appointments of today aren't in the list.
  const isFromNow = Math.abs(first.getTime() - Date.now()) < 60_000;
  if (DATE_END && isFromNow) return getTranslatedText('VK_APPT_LIST_UNTIL', { COUNT, DATE: DATE_END });
  return DATE_END
    ? getTranslatedText('VK_APPT_LIST_RANGE', { COUNT, DATE_START: DATE, DATE_END })
    : getTranslatedText('VK_APPT_LIST_DATE', { COUNT, DATE });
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
  const [firstParam, ...others] = params.filter((param) => !leavesOutCanceled(param));
  const onlyParam = others.length > 0 ? undefined : firstParam;
  const dateParams = { opportunities: find('EffectiveDate'), tasks: find('DueDate') };
  if (objectName === 'opportunities' && dateParams.opportunities)
    return describeClosing(dateParams.opportunities, COUNT);
  if (objectName === 'tasks' && dateParams.tasks) return describeDue(dateParams.tasks, COUNT, kind, now);
  // "My tasks" means open tasks, and "my appointments" means upcoming ones.
  if (objectName === 'tasks' && onlyParam && isOpenCondition(onlyParam)) {
    return getTranslatedText('VK_TASK_OPEN', { COUNT });
  }
  if (objectName !== 'appointments') return undefined;
  if (onlyParam?.id === 'ActivityEndDate' && onlyParam.operator === 'gte') {
    return getTranslatedText('VK_APPT_AHEAD', { COUNT });
  }
  const [start, end, startRange] = [find('StartDtRFAttr'), find('EndDtRFAttr'), find('ActivityStartDate')];
  if (start && end) return describeDays(readDate(start.value), readDate(end.value), COUNT);
  const period = findPeriod(params);
  if (period) return describeDays(period.from, period.to, COUNT);
  const [from, to] = (startRange && spanOf(startRange)) ?? [];
  return describeDays(readDate(from), readDate(to), COUNT);
}
