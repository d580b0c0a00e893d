import dayjs from 'dayjs';
import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { formatDate, formatInstant, toInstant } from '../../../util/dates.ts';
import type { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { matchesOf, valuesOf } from '../../language/entities.ts';
import { BotLovProvider } from '../../language/lovs.ts';
import { runChangeScripts } from './changeScripts.ts';
import { capitalize, capitalizeName, capitalizePlace, readMoment } from './readValue.ts';
import {
  addTimes,
  createFieldFinder,
  describePartOfDay,
  type FieldFinder,
  fieldsByEntity,
  formatDay,
  HOUR,
  isOver,
  MINUTE,
  readDescription,
  readEnd,
} from './spokenValues.ts';

const { DATE_ENTITY, TIME_ENTITY, DURATION_ENTITY, NUMBER_ENTITY, PHONE_NUMBER_ENTITY, EMAIL_ENTITY, CITY_ENTITY } =
  BotEntity;

const ADDRESSES = 'Address';

/** How long after its start users still add an appointment to their calendar. */
const MAX_DELAY = 15 * MINUTE;

/** Removes the seconds, which fields don't show. */
const toMinute = (time: number): number => time - (time % MINUTE);

/** A new record, and what the user has said about it. */
interface NewRecord {
  readonly row: Row;
  readonly request: BotQueryRequest;
  readonly findField: FieldFinder;
}

/** Fills a new record with the values that the user has said. */
export async function fillFromRequest(row: Row, request: BotQueryRequest): Promise<void> {
  const record = { row, request, findField: await createFieldFinder(row._getResourceName()) };
  const describedFields = await fillDescription(record);
  fillText(record);
  await fillType(record, describedFields);
  fillNumbers(record);
  fillPlace(record);
  fillDay(record);
  fillTimes(record);
}

/** Fills in values such as "hot" and "negotiation". Returns the names of their fields. */
async function fillDescription({ row, request }: NewRecord): Promise<readonly string[]> {
  const { params } = await readDescription(row._getResourceName(), request.values);
  for (const { id, operator, value } of params) {
    if (operator !== 'equals') continue;
    const before = row.copy();
    row.put(id, value);
    // The win probability depends on the stage, for example.
    await runChangeScripts(row, before, id);
  }
  return params.map(({ id }) => id);
}

/** Splits a person's name. The first part is missing if there's only one. */
function splitName(text: string): readonly [first: string | undefined, last: string] {
  // "Mary o sullivan" is Mary O'Sullivan, and "Jan van Dyk", "Seán Ó Briain" and "Tom Daly Jr" have a surname of two words.
  const fullName = text.replace(/(?<=\s)(o)\s(?=\p{L}{3,}$)/iu, "$1'");
  const surname = /^(.+?)\s((?:(?:van|von|de|der|den|mac|mc|ó|ní|nic|uí)\s)*\S+(?:\s[js]n?r\.?)?)$/iu;
  const [, first, last = text] = surname.exec(capitalizeName(fullName)) ?? [];
  return [first, last];
}

/** Fills in the user's own text, as the name or the subject of the record. */
function fillText({ row, request, findField }: NewRecord): void {
  const { text } = request;
  if (!text) return;
  const [subject, lastName, firstName, name] = ['Subject', 'LastName', 'FirstName', 'Name'].map((word) =>
    findField(word),
  );
  const isCompany = name && !lastName && findField('City');
  if (isCompany) row.put(name, capitalizeName(text));
  else if (subject) row.put(subject, capitalize(findField('StartDate') ? text : addTimes(text, request)));
  else if (lastName) {
    const [first, last] = splitName(text);
    if (first && firstName) row.put(firstName, first);
    row.put(lastName, last);
  } else if (name) row.put(name, capitalize(text));
}

/** Fills in the type of an appointment or report, and uses it as the subject if the user has said no other text. */
async function fillType({ row, request, findField }: NewRecord, describedFields: readonly string[]): Promise<void> {
  const [type, subject] = [findField('Type'), findField('Subject')];
  if (!type || !findField('StartDate')) return;
  const types = await BotLovProvider.getInstance().getLov(row._getResourceName(), type);
  // Right after a call, "log it: he wants a quote" reports on a call. There may be no type for text messages.
  const isReported = request.reportedAction !== undefined;
  const reportedType = types.find(({ LookupCode }) => LookupCode === request.reportedAction)?.LookupCode;
  if (isReported && !describedFields.includes(type)) row.put(type, reportedType);
  // "A call with Gerard" says only the type, and "an appointment with Gerard" not even that.
  const isDescribed =
    isReported ||
    describedFields.length > 0 ||
    request.parentRecordName !== undefined ||
    readMoment(request.values) !== undefined;
  const meaning = types.find(({ LookupCode }) => LookupCode === row.get(type))?.Meaning;
  if (!request.text && subject && isDescribed && typeof meaning === 'string') row.put(subject, meaning);
}

/** Fills in amounts, phone numbers and email addresses. */
function fillNumbers({ row, request: { values }, findField }: NewRecord): void {
  for (const match of matchesOf(values, NUMBER_ENTITY, PHONE_NUMBER_ENTITY, EMAIL_ENTITY)) {
    const { entityName, value, beginOffset, field: ownField } = match;
    const usualFields = fieldsByEntity[entityName] ?? [];
    const named = matchesOf(values, BotEntity.VK_STANDARD_FIELDS)
      .filter((field) => field.beginOffset <= beginOffset && usualFields.includes(String(field.value)))
      .at(-1);
    // "60% probability"
    const field = findField(...(ownField ? [ownField] : named ? [String(named.value)] : usualFields));
    if (field && isObject(value)) row.put(field, value.number ?? value.address);
  }
}

function fillPlace({ row, request: { values }, findField }: NewRecord): void {
  const [city] = valuesOf(values, CITY_ENTITY);
  const place = findField('City') ? undefined : findField('Location');
  if (!city) return;
  if (place) row.put(place, capitalizePlace(String(city)));
  else addAddress(row, capitalizeName(String(city)));
}

/** The record's own field for the town is a copy of the one in its main address. */
function addAddress(row: Row, City: unknown): void {
  if (!row.getDefinition().getTypeDefinition().children.has(ADDRESSES)) return;
  row.insertChildRow(ADDRESSES, { ...row.createNewChildRow(ADDRESSES), City, PrimaryFlag: true });
}

/** Whether the user has said a day that isn't over. */
const saysDay = ({ values }: BotQueryRequest) =>
  valuesOf(values, DATE_ENTITY, DURATION_ENTITY).some((value) => !isOver({ value }));

/** Fills in the day of a record without times, such as a task. */
function fillDay({ row, request, findField }: NewRecord): void {
  const { values } = request;
  const day = findField('DueDate', 'CloseDate');
  const moment = readMoment(values);
  if (!moment || !day || findField('StartDate')) return;
  // "At 5pm" means today, or tomorrow if that's over. But "this morning" may only belong to the text.
  const isTomorrow = matchesOf(values, DATE_ENTITY, DURATION_ENTITY).length === 0 && moment <= new Date();
  const dueTime = isTomorrow ? dayjs(moment).add(1, 'day').toDate() : moment;
  if (saysDay(request) || dueTime > new Date())
    row.put(day, formatDay(dueTime, values, day === findField('CloseDate')));
}

/** Fills in the start and the end of an appointment or report. */
function fillTimes({ row, request, findField }: NewRecord): void {
  const [start, end] = [findField('StartDate'), findField('EndDate')];
  if (!start || !end) return;
  const { values, reportedTime } = request;
  const isReport = row._getResourceName() === 'callReports';
  const moment = readMoment(values);
  const hasClock = matchesOf(values, TIME_ENTITY).length > 0;
  const hasTime = hasClock || matchesOf(values, DURATION_ENTITY).flatMap(describePartOfDay).length > 0;
  const isToday = !hasTime && moment && formatDate(moment) === formatDate(new Date());
  // Calls that nobody answered take no time.
  const [spoken] = valuesOf(values, BotEntity.SHIFT_ENTITY);
  const spokenDuration = isObject(spoken) && spoken.isDuration ? Number(spoken.count) * MINUTE : undefined;
  // Early in the day, a call "this morning" has just ended.
  const isRecent =
    isReport && (moment ? isToday || (!hasClock && moment.getTime() > Date.now()) : spokenDuration !== undefined);
  const putTimes = (from: Date, to: Date) => {
    row.put(start, formatInstant(from));
    row.put(end, formatInstant(to));
  };
  if (reportedTime && (!moment || isRecent)) {
    const reportedEnd = Math.min(Date.now(), reportedTime + (spokenDuration ?? HOUR));
    putTimes(new Date(toMinute(reportedTime)), new Date(toMinute(reportedEnd)));
    return;
  }
  // The form suggests a time for a new appointment today.
  if (!isRecent && (!moment || isToday)) return;
  const duration = toInstant(row.get(end)) - toInstant(row.get(start));
  const usualDuration = spokenDuration ?? (duration > 0 ? duration : HOUR);
  const begin = isRecent || !moment ? new Date(toMinute(Date.now() - usualDuration)) : moment;
  const usualEnd = begin.getTime() + usualDuration;
  // Users report past events.
  const isRunning = isReport && begin.getTime() <= Date.now() && usualEnd > Date.now();
  const spokenEnd = readEnd(values, begin) ?? new Date(isRunning ? toMinute(Date.now()) : usualEnd);
  // In the afternoon, "a meeting at 9" means tomorrow, and in the morning, "log a visit at 3" means yesterday. Users can
  // be late with an appointment that has just begun.
  const hasDay = saysDay(request);
  const latestStart = readEnd(values, begin)?.getTime() ?? begin.getTime() + MAX_DELAY;
  const isTomorrow = row._getResourceName() === 'appointments' && !hasDay && latestStart <= Date.now();
  const isYesterday = isReport && !hasDay && begin > new Date();
  const days = Number(isTomorrow) - Number(isYesterday);
  putTimes(dayjs(begin).add(days, 'day').toDate(), dayjs(spokenEnd).add(days, 'day').toDate());
}
