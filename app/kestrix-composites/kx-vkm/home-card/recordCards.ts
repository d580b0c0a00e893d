/*
 * Turns rows of opportunities, tasks, appointments and other record types into the text of a card.
 * `pipelineCard` and `customCard` both extend `amountCard`, which finds the texts through the
 * setting and gets an amount from `findAmount`. The formatted amount is handed over as a function
 * to call later, so no builder here waits for it. `tasksCard` counts the tasks of each due group,
 * and `appointmentsCard` describes the one row that `findNextAppointment` picks.
 */
import type { model } from 'vkcore';
import { say } from '../../../i18n/homeCards.ts';
import { toMidSentence } from '../../../i18n/toMidSentence.ts';
import { findTranslation, translateLabelId } from '../../../i18n/translate.ts';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { groupTasks } from '../../../templates/taskGroups.ts';
import { readWholeDays, startsAtMidnight, takesDays } from '../../../templates/values/activityDates.ts';
import type { EntityDetails } from '../../../userAccess/entityDetails.ts';
import { iconMapping } from '../../../vocabulary/iconMapping.ts';
import { getAggregatedValue, getFormattedAmount, getOpenOpportunityPipelineAmount } from './amounts.ts';
import { type Appointment, type Card, joinTexts, textOf } from './card.ts';
import { type CardData, type CardLists, type CardSetting, hasMore, rowsOf } from './item.ts';
import { findNextAppointment } from './nextAppointment.ts';

type TextPlace = 'header' | 'title' | 'footer';
type Labels = Pick<model.TypeDefinition, 'label' | 'labelSingular'>;

const pipelineKeys = { header: 'home.PIPELINE', title: 'home.PIPELINE_TITLE', footer: 'home.OPEN_PIPELINE' } as const;

/** Returns an empty text, never the key, if the company hasn't written this text. */
function findText(place: TextPlace, resource: string, setting: CardSetting | undefined): string {
  // A label id in the setting wins. Otherwise a custom card with the id 7 looks for its title
  // under "home.7_title_c".
  const defaultKey = resource === 'opportunities' ? pipelineKeys[place] : `home.${setting?.id}_${place}_c`;
  return findTranslation(setting?.labelIds?.[place] ?? defaultKey) ?? '';
}

function getCountMessage(data: CardData, { label, labelSingular }: Labels): string {
  const { length } = rowsOf(data);
  // With 25 rows and more on the server, the count is "25+". The singular is chosen by comparing
  // this text, so "1+" takes the plural, as "0" does.
  const count = hasMore(data) ? `${length}+` : String(length);
  return `${count} ${toMidSentence(count === '1' ? labelSingular : label)}`;
}

const openOpportunities = (): Labels => ({
  label: say('home.OPEN_OPPORTUNITIES'),
  labelSingular: say('home.OPEN_OPPORTUNITY'),
});

/** The card itself adds up the opportunities of a plain query. All other sums come from the search service. */
function findAmount(data: CardData, resource: string) {
  const fields = data.cardSetting?.aggregationField;
  if (resource === 'opportunities' && !data.savedSearchRun) {
    // With another first field, a plain query has no amount at all, neither a value nor a lookup.
    if (fields?.[0]?.id !== 'PrimaryRevenue.RevnAmount') return undefined;
    // The card starts with "0" and keeps it until the lookup delivers the formatted sum.
    return { value: '0', lookUp: () => getOpenOpportunityPipelineAmount(data) };
  }
  const value = getAggregatedValue(data);
  // Without aggregation fields in the setting, the card has no amount.
  return fields && { value, lookUp: () => getFormattedAmount(data, value) };
}

/** Returns the common members of the pipeline card and of custom cards. */
function amountCard(data: CardData, resource: string, count: string): Omit<Card, 'label'> {
  const { cardSetting: setting, rows: page } = data;
  const amount = findAmount(data, resource);
  // An empty page that has more rows behind it doesn't count as `noRecords`, so the card can still
  // be opened. The amount is looked up only after a successful query; otherwise the first value
  // stays.
  return {
    type: resource,
    icon: iconMapping.entities[resource],
    header: findText('header', resource, setting),
    title: findText('title', resource, setting),
    noRecords: rowsOf(data).length === 0 && !hasMore(data),
    primary: { value: amount?.value, label: findText('footer', resource, setting), count },
    lookUpAmount: page?.querySuccessful ? amount?.lookUp : undefined,
  };
}

export function pipelineCard(data: CardData): Card {
  const { cardSetting: setting } = data;
  const count = getCountMessage(data, openOpportunities());
  // If the card counts only some opportunities, screen reader users must hear which ones.
  const selection = setting?.labelIds?.footer ? findText('footer', 'opportunities', setting) : '';
  // An empty selection is dropped with its comma, so two rows of a plain query read "Opportunities
  // Pipeline Card, 2 opportunities".
  return {
    ...amountCard(data, 'opportunities', count),
    label: joinTexts(say('accessibility.PIPELINE_CARD'), count, selection),
  };
}

/**
 * Returns the card for a record type that a company has added to the home page, or for the pipeline of a saved search.
 */
export function customCard(data: CardData, resource: string, labels: Labels, icon?: string): Card {
  const isPipeline = resource === 'opportunities';
  const count = getCountMessage(data, isPipeline ? openOpportunities() : labels);
  // The setting decides whether the count is visible. The spoken label below contains it in either
  // case.
  const card = amountCard(data, resource, data.cardSetting?.renderCount ? count : '');
  const header = card.header || labels.label;
  const name = isPipeline ? say('accessibility.PIPELINE_CARD') : header;
  // The header and icon must follow the spread, or their fallbacks would be overwritten by the
  // values from `amountCard`.
  return { ...card, header, icon: card.icon ?? icon, label: joinTexts(name, card.title ?? '', count) };
}

/** A query for "[$sysdate+6]" covers seven days, including today. */
function getFutureLabel(setting: CardSetting | undefined): string {
  const limit = setting?.dynamicParams?.findLast(({ id }) => id === 'DueDate')?.value;
  // Finds the offset in the last pair of brackets: "[$sysdate+6]" gives 6, while "[$sysdate]" has
  // none and leads to the general label.
  const days = /\+(\d+)\][^+\]]*$/.exec(textOf(limit))?.[1];
  if (days === undefined) return say('home.TASK_DUE_FUTURE');
  // Adds one for today, so 6 becomes 7. An offset of 0 stays 0.
  return say('home.TASK_DUE_NEXT', Number(days) > 0 ? Number(days) + 1 : 0);
}

const countClasses = { today: 'due-today', past: 'past-due', future: 'due-week' } as const;

export function tasksCard(
  data: CardData,
  { icon, labelSingular }: Pick<EntityDetails, 'icon' | 'labelSingular'>,
  now = new Date(),
): Card {
  const { cardSetting: setting } = data;
  const groups = groupTasks(rowsOf(data), setting, now);
  // Looks at hidden groups too. If the only tasks are in a group that isn't shown, the card still
  // opens, with zeros in the groups that are.
  const noRecords = groups.every(({ tasks }) => tasks.length === 0);
  const isUrgent = groups.some(({ name, tasks }) => name !== 'future' && tasks.length > 0);
  const usualTitle = isUrgent ? 'home.TASK_ATTENTION' : 'home.TASK_AHEAD';
  // Without tasks, the message about that replaces even a title from the setting.
  const title = translateLabelId(noRecords ? 'home.TASK_NONE' : (setting?.labelIds?.title ?? usualTitle));
  const labels = {
    today: say('home.TASK_DUE_TODAY'),
    past: say('home.TASK_PAST_DUE'),
    future: getFutureLabel(setting),
  };
  // Shown groups keep their zeros as long as there is a task in some group. Without tasks or
  // without a setting, there are no counts.
  const counts = (noRecords || !setting ? [] : groups.filter(({ isShown }) => isShown)).map(({ name, tasks }) => ({
    value: tasks.length,
    label: labels[name],
    valueClass: `task-text ${countClasses[name]}`,
  }));
  // Zeros are left out of the spoken text: with three overdue tasks and none for today, screen
  // readers mention just the three.
  const messages = counts
    .filter(({ value }) => value > 0)
    .map(({ value, label }) => `${value} ${value === 1 ? labelSingular : say('home.TASK')} ${label}`);
  return {
    type: 'tasks',
    icon: icon ?? iconMapping.entities.tasks,
    header: translateLabelId(setting?.labelIds?.header ?? 'home.TASK'),
    label: joinTexts(say('accessibility.TASKS_CARD'), title, ...messages),
    title,
    noRecords,
    counts,
  };
}

/** Returns the times of an appointment, and its day unless that's today. */
function describeTimes(row: model.Row): Pick<Appointment, 'start' | 'end' | 'day'> {
  // `getNumberOfDays` is read here as days gone by: positive for an earlier day, 0 for today,
  // negative for a later one. The branches below depend on this sign.
  const service = FormattingService.getInstance();
  const values = readWholeDays('appointments', row.currentValues);
  const [start, end] = [textOf(values.ActivityStartDate), textOf(values.ActivityEndDate)];
  // Without a day, users would think that the appointment is today.
  const day = start && service.getNumberOfDays(start) !== 0 ? service.formatDateRelative(start) : '';
  const hasStartedEarlier = service.getNumberOfDays(start) > 0;
  // An all-day appointment that began earlier still covers today, so its past first day is left
  // out.
  if (values.AllDayFlag) return { start: say('appointment.ALL_DAY'), end: '', day: hasStartedEarlier ? '' : day };
  const [from, to] = [service.formatAppointmentHour(start), service.formatAppointmentHour(end)];
  if (!takesDays(values)) return { start: from, end: to, day };
  // Begins today or later and ends on another day. An end time would look like one on the first
  // day, so it's left empty.
  if (service.getNumberOfDays(start) <= 0)
    return { start: startsAtMidnight(start) ? say('appointment.ALL_DAY') : from, end: '', day };
  // Began on an earlier day. An appointment from Monday 10:00 to Wednesday 15:00 shows its start
  // on Monday, the all-day text on Tuesday, and "until" with 15:00 on Wednesday.
  return service.getNumberOfDays(end) < 0
    ? { start: say('appointment.ALL_DAY'), end: '', day: '' }
    : { start: say('appointment.UNTIL'), end: to, day: '' };
}

function readAppointment(row: model.Row, lists: CardLists | undefined): Appointment {
  // The icon needs just this code, in lower case, so it's there before the lists arrive.
  const code = textOf(row.get('ActivityTypeCode'));
  const types = lists?.ActivityTypeCode;
  // Leaves out the type until its text is known.
  const type = types ? textOf(types.find(({ LookupCode }) => LookupCode === code)?.Meaning ?? code) : '';
  // "Phone call" in "Room 2" gives "Phone call · Room 2", and either one alone has no dot. A code
  // that the list lacks is shown as it is.
  return {
    subject: textOf(row.get('Subject')),
    account: textOf(row.get('AccountName')),
    details: [type, textOf(row.get('Location'))].filter(Boolean).join(' · '),
    typeIcon: iconMapping.appointments.ActivityTypeCode[code.toLowerCase()],
    ...describeTimes(row),
  };
}

export function appointmentsCard(data: CardData, lists?: CardLists): Card {
  // May be undefined although there are rows, for instance if all of them are over or declined.
  const row = findNextAppointment(rowsOf(data));
  const message = say(row ? 'home.APPOINTMENT_WITH' : 'home.APPOINTMENT_NONE');
  // `noRecords` follows the chosen row, but the link also considers `totalCount`. If three
  // appointments exist and none is left to show, the card says so and still offers the link to all
  // of them.
  return {
    type: 'appointments',
    icon: iconMapping.entities.appointments,
    header: say('home.APPOINTMENT'),
    label: joinTexts(say('accessibility.APPOINTMENTS_CARD'), message),
    noRecords: !row,
    link: say(row || data.totalCount ? 'home.APPOINTMENT_LINK' : 'home.APPOINTMENT_NONE_LINK'),
    ...(row ? { appointment: readAppointment(row, lists) } : { title: message }),
  };
}
