import { LocaleData } from 'kxs/kxlocaledata';
import { batch, observable, observableArray, unwrap } from 'kxs/kxobservable';
import { say } from '../../../i18n/recurrenceForm.ts';
import type { KeyOf } from '../../../i18n/translate.ts';
import type { FormItemValueChangeDetail } from '../../../kestrix-composites/kx-vkm/input-form/index.ts';
import type { FormField } from '../../../layout/layoutField.ts';
import { templateCodes } from '../../../layout/templateCodes.ts';
import { formFieldsOf } from '../../../records/form/formSections.ts';
import { makeOwnField } from '../../../records/form/ownField.ts';
import type { RecordForm } from '../../../records/form/recordForm.ts';
import type { ScreenVisit } from '../../../records/screenVisit.ts';
import { generateApptRecurPattern } from '../../../reminders/recurrence.ts';
import { toLocalIso } from '../../../shell/formatting/moments.ts';
import { isEmpty, noChoice } from '../../../templates/record.ts';
import {
  countOccurrences,
  daysIn,
  findEndDate,
  isSet,
  monthOf,
  type SeriesRule,
  weekdayCodes,
  weeklyLookupCodes,
} from '../../../templates/seriesRule.ts';
import {
  endsBeforeFirst,
  findSeriesZone,
  fromSeriesTime,
  readLastDay,
  toSeriesTime,
} from '../../../templates/seriesTime.ts';
import { replaceItems } from '../../../templates/templateItem.ts';
import { readWholeDays } from '../../../templates/values/activityDates.ts';

/**
 * Creates a choice that sets several attributes, or only part of one. It's hidden until the rule of a series needs it.
 */
function makeChoice(
  name: string,
  label: KeyOf<typeof say>,
  options: readonly (readonly [code: string, meaning: KeyOf<typeof say>])[],
): FormField {
  const choices = options.map(([LookupCode, meaning]) => ({ LookupCode, Meaning: say(meaning) }));
  const field = makeOwnField({ name, label: say(label), displayType: 'selectOne', choices });
  field.hidden.value = true;
  return field;
}

/** Offers the days of the month by their numbers. */
function offerDays(field: FormField, last: number): void {
  field.rawDisplayType = 'selectOne';
  field.displayType.value = 'selectOne';
  field.lovData ??= observableArray<unknown>();
  const days = Array.from({ length: last }, (_, index) => ({ LookupCode: index + 1, Meaning: String(index + 1) }));
  if (field.lovData.peek().length !== last) replaceItems(field.lovData, days);
}

const defaultCount = 10;

/** Returns the flags in the order of the date picker, whose weeks begin on another day in each region. */
function sortWeekdays() {
  const first = LocaleData.getFirstDayOfWeek();
  return [...weeklyLookupCodes.slice(first), ...weeklyLookupCodes.slice(0, first)];
}

/** Returns "SECOND" for the second Monday of a month, for example. */
const ordinalOf = (day: Date) => ['FIRST', 'SECOND', 'THIRD', 'FOURTH', 'LAST'][Math.floor((day.getDate() - 1) / 7)];

/**
 * Controls for how an appointment recurs. All changes are written to the appointment's record immediately. The user
 * chooses either the end date or the number of appointments. The end date is also calculated from the number, but only
 * the user's own number is stored. It's how the form recognizes later what the user has chosen.
 */
export class AppointmentRecurrence {
  /** True for a single appointment of a series, which can't recur by itself, and for companies without series. */
  readonly hidden = observable(true);
  readonly items = observable<readonly FormField[]>([]);
  readonly endItems = observable<readonly FormField[]>([]);
  /** The rule in words, as on the appointment's page. */
  readonly summary = observable<readonly string[]>([]);
  readonly limit = { daysOfMonth: { min: 1, max: 31, step: 1 } };

  readonly weeklyLookupCodes = weeklyLookupCodes;
  readonly setRecurFreq = makeChoice('setRecurFreq', 'recurrence.DAYS', [
    ['NUMBER_OF_DAYS_BETWEEN_OCCURRENCE', 'recurrence.EVERY_DAYS'],
    ['EVERY_WEEKDAY', 'recurrence.EVERY_WEEKDAY'],
  ]);
  readonly weeklyLov = makeChoice(
    'weeklyLov',
    'recurrence.ON_DAYS',
    sortWeekdays().map((flag) => [flag, `recurrence.${flag}`] as const),
  );
  readonly monthlyLov = makeChoice('monthlyLov', 'recurrence.WHEN', [
    ['ON_A_SPECIFIC_DATE_OF_THE_MONTH', 'recurrence.ON_DATE'],
    ['ON_THIS_DAY_EVERY', 'recurrence.ON_PATTERN'],
  ]);
  readonly yearlyLov = makeChoice('yearlyLov', 'recurrence.WHEN', [
    ['ON_THIS_DAY_EVERY_YEAR', 'recurrence.ON_DATE'],
    ['ON_THIS_DAY_EVERY', 'recurrence.ON_PATTERN'],
  ]);
  readonly setEndOfRecurrence = makeChoice('setRecurEnd', 'recurrence.ENDS', [
    ['AFTER_NUMBER_OF_OCCURRENCES', 'recurrence.AFTER_COUNT'],
    ['BY_DATE', 'recurrence.BY_DATE'],
  ]);

  /** The recurrence fields of the layout, by attribute name. */
  fieldSetMapping: ReadonlyMap<string, FormField> = new Map();
  #form: RecordForm | undefined;
  /** Start of the appointment when the rule was last adapted. */
  #previousStart: Date | undefined;

  get recurTypeCode(): FormField | undefined {
    return this.fieldSetMapping.get('RecurTypeCode');
  }

  /** Call this when a form is open. */
  follow(form: RecordForm, visit: ScreenVisit): void {
    this.#form = form;
    this.#previousStart = this.#start;
    visit.onEnd(form.sections.subscribe(() => this._renderContent()));
    this._renderContent();
  }

  _renderContent(): void {
    const sections = this.#form?.sections.peek() ?? [];
    const fields = sections
      .filter(({ templateType }) => templateType === templateCodes.recurrence)
      .flatMap((section) => formFieldsOf(section));
    this.fieldSetMapping = new Map(fields.map((field) => [field.name, field]));
    const type = this.recurTypeCode;
    const isHidden = !type || unwrap(type.hidden) || type.rendered === false || this.#values.RecurRecType === 'I';
    this.hidden.value = isHidden;
    if (isHidden) return;
    const find = (...names: readonly string[]) => names.flatMap((name) => this.fieldSetMapping.get(name) ?? []);
    const day = this.fieldSetMapping.get('RecurDay');
    if (day) offerDays(day, this.limit.daysOfMonth.max);
    this.items.value = [
      type,
      this.setRecurFreq,
      ...find('RecurFrequency'),
      this.monthlyLov,
      this.yearlyLov,
      ...find('RecurMonth', 'RecurDay', 'RecurPattern', 'RecurWeekday'),
    ];
    this.endItems.value = [this.setEndOfRecurrence, ...find('RecurNumberOfInstances', 'RecurEndDate')];
    this.populateValues();
  }

  /** Sets the controls to the values of the record. */
  populateValues(): void {
    const values = this.#values;
    const { RecurRecType, RecurTypeCode, RecurDay, RecurPattern } = values;
    if (RecurRecType === 'S' && RecurTypeCode) {
      const isDaily = RecurTypeCode === 'DAILY' && !isEmpty(values.RecurEveryOptionFlag);
      if (isDaily) {
        const isEvery = isSet(values.RecurEveryOptionFlag);
        this.setRecurFreq.value.value = isEvery ? 'NUMBER_OF_DAYS_BETWEEN_OCCURRENCE' : 'EVERY_WEEKDAY';
      }
      const days = weeklyLookupCodes.filter((flag) => isSet(values[flag]));
      if (days.length > 0) this.weeklyLov.value.value = days.join(',');
      if (RecurDay || RecurPattern) {
        const pattern = 'ON_THIS_DAY_EVERY';
        this.monthlyLov.value.value = RecurDay ? 'ON_A_SPECIFIC_DATE_OF_THE_MONTH' : pattern;
        this.yearlyLov.value.value = RecurDay ? 'ON_THIS_DAY_EVERY_YEAR' : pattern;
      }
      this.#limitDays();
      this.#populateEnd();
    }
    this.#updateVisibleFields();
  }

  /** Handles changes of all fields in the section. */
  readonly valueChanged = (event: CustomEvent<FormItemValueChangeDetail>): void => {
    event.stopPropagation();
    const { name, value, userActionUpdate } = event.detail;
    // Values that the form itself has set are already in the record.
    if (!name || userActionUpdate === false) return;
    batch(() => {
      this.#applyChange(name, value);
      if (name !== 'setRecurEnd') this.update();
      this.#updateVisibleFields();
    });
  };

  /** Call this when the start of the appointment has changed. */
  handleMoved(): void {
    if (isEmpty(this.#values.ActivityStartDate)) return;
    const [before, after] = [this.#previousStart, this.#start];
    this.#previousStart = after;
    if (before && !this.hidden.peek() && this.#isRecurring) this.#moveRule(before, after);
    this.update();
  }

  /** Adapts the end date to the number of appointments, if the user has chosen a number. */
  update(): void {
    if (this.hidden.peek() || !this.#isRecurring) return;
    this.#setTimeZone();
    const end = this.setEndOfRecurrence.value.peek();
    if (end === 'BY_DATE') this.#endByDate();
    else if (end === 'AFTER_NUMBER_OF_OCCURRENCES') this.updateEndDate();
    this.#updateVisibleFields();
  }

  /**
   * Plans a new series in the user's time zone. An existing one keeps its own, or its other appointments would move
   * when the user edits it abroad.
   */
  #setTimeZone(): void {
    if (this.#form?.row.getSnapshot()?.RecurRecType === 'S') return;
    const { timeZone } = new Intl.DateTimeFormat().resolvedOptions();
    const isKnown = this.#form?.row.getDefinition().typeDefinition.attributes.has('RecurTimeZone');
    if (isKnown && this.#values.RecurTimeZone !== timeZone) this.triggerItemValueChange('RecurTimeZone', timeZone);
  }

  updateEndDate(): void {
    const count = Number.parseInt(String(this.#values.RecurNumberOfInstances), 10) || defaultCount;
    const end = findEndDate(this.#rule, count);
    if (!end) return;
    const isDay = unwrap(this.fieldSetMapping.get('RecurEndDate')?.type) === 'date';
    const moment = fromSeriesTime(end, this.#timeZone);
    if (isDay) this.#setValue('RecurEndDate', toLocalIso(end).slice(0, 10));
    else this.#setValue('RecurEndDate', moment.toISOString(), toLocalIso(moment));
  }

  #endByDate(): void {
    if (isEmpty(this.#values.RecurEndDate)) this.updateEndDate();
    this.#setValue('RecurNumberOfInstances', null);
  }

  /** Calculates the number of appointments until the end date. */
  updateRecurNumberOfInstances(): void {
    const end = readLastDay(this.#values, this.#timeZone);
    const rule = this.#rule;
    const count = end && end >= rule.start ? countOccurrences(rule, end) : undefined;
    this.#setValue('RecurNumberOfInstances', count || defaultCount);
  }

  /** Makes the change through the form, like all other changes. */
  triggerItemValueChange(name: string, value: unknown): void {
    this.#form?.change({ name, value });
  }

  get #values() {
    return this.#form?.row.currentValues ?? {};
  }

  get #isRecurring(): boolean {
    const { RecurTypeCode } = this.#values;
    return !isEmpty(RecurTypeCode) && RecurTypeCode !== noChoice;
  }

  get #timeZone(): string | undefined {
    return findSeriesZone(this.#values);
  }

  /** Start of the appointment in the time of its series. */
  get #start(): Date {
    // All-day appointments are on the same day in every time zone.
    const { ActivityStartDate } = readWholeDays('appointments', this.#values);
    return isEmpty(ActivityStartDate) ? new Date() : toSeriesTime(new Date(String(ActivityStartDate)), this.#timeZone);
  }

  get #rule(): SeriesRule {
    const values = this.#values;
    return { values, start: this.#start, frequency: Math.max(1, Number(values.RecurFrequency) || 1) };
  }

  #setValue(name: string, value: unknown, shown = value): void {
    this.triggerItemValueChange(name, value);
    const field = this.fieldSetMapping.get(name);
    if (field) field.value.value = shown;
  }

  #applyChange(name: string, value: unknown): void {
    switch (name) {
      case 'weeklyLov': {
        this.weeklyLov.value.value = value;
        const chosen = String(value ?? '').split(',');
        for (const flag of weeklyLookupCodes) this.triggerItemValueChange(flag, chosen.includes(flag));
        break;
      }
      case 'setRecurFreq':
        this.setRecurFreq.value.value = value;
        this.triggerItemValueChange('RecurEveryOptionFlag', value !== 'EVERY_WEEKDAY');
        break;
      case 'monthlyLov':
      case 'yearlyLov':
        this[name].value.value = value;
        this.#setUsesPattern(value === 'ON_THIS_DAY_EVERY');
        break;
      case 'setRecurEnd':
        this.setEndOfRecurrence.value.value = value;
        if (value === 'BY_DATE') {
          this.#endByDate();
        } else {
          if (isEmpty(this.#values.RecurNumberOfInstances)) this.updateRecurNumberOfInstances();
          this.updateEndDate();
        }
        break;
      default:
        this.triggerItemValueChange(name, value);
        if (name === 'RecurTypeCode') this.#fillInRule();
        else if (name === 'RecurMonth') this.#limitDays();
    }
  }

  /** Fills in the fields of the type of series that the user has just chosen, based on the appointment. */
  #fillInRule(): void {
    const { recurTypeCode } = this;
    if (!this.#isRecurring) {
      if (recurTypeCode) recurTypeCode.value.value = null;
      // The server still needs the record of an existing series, for its past appointments.
      if (this.#form?.row.getSnapshot()?.RecurRecType !== 'S') this.triggerItemValueChange('RecurRecType', null);
      return;
    }
    const values = this.#values;
    const start = this.#start;
    this.triggerItemValueChange('RecurRecType', 'S');
    this.#setValue('RecurFrequency', 1);
    if (values.RecurTypeCode === 'DAILY') {
      this.triggerItemValueChange('RecurEveryOptionFlag', true);
    } else if (values.RecurTypeCode === 'WEEKLY') {
      const startDay = weeklyLookupCodes[start.getDay()] ?? '';
      if (!weeklyLookupCodes.some((flag) => isSet(values[flag]))) this.triggerItemValueChange(startDay, true);
    } else {
      if (values.RecurTypeCode === 'YEARLY' && isEmpty(values.RecurMonth))
        this.#setValue('RecurMonth', this.#monthOfStart());
      this.#setUsesPattern(!values.RecurDay && Boolean(values.RecurPattern));
    }
    this.populateValues();
  }

  /**
   * Adapts the parts of the rule that match the previous start. Otherwise, the series wouldn't include the new start.
   */
  #moveRule(before: Date, after: Date): void {
    const { RecurTypeCode, RecurDay, RecurMonth, RecurPattern, RecurWeekday, ...values } = this.#values;
    const [oldDay, newDay] = [before.getDay(), after.getDay()];
    if (RecurTypeCode === 'WEEKLY') {
      const days = weeklyLookupCodes.filter((flag) => isSet(values[flag]));
      const isSameDay = days.join() === weeklyLookupCodes[oldDay];
      if (isSameDay && newDay !== oldDay) this.#applyChange('weeklyLov', weeklyLookupCodes[newDay]);
      return;
    }
    if (RecurTypeCode === 'YEARLY' && monthOf(RecurMonth) === before.getMonth()) {
      this.#setValue('RecurMonth', this.#monthOfStart());
      this.#limitDays();
    }
    if (Number(RecurDay) === before.getDate()) this.#setValue('RecurDay', after.getDate());
    if (RecurDay || RecurPattern !== ordinalOf(before) || RecurWeekday !== weekdayCodes[oldDay]) return;
    this.#setValue('RecurPattern', ordinalOf(after));
    this.#setValue('RecurWeekday', weekdayCodes[newDay]);
  }

  #monthOfStart(): unknown {
    const start = this.#start;
    const months = this.fieldSetMapping.get('RecurMonth')?.lovData?.peek() ?? [];
    const codes = months.map((entry) =>
      typeof entry === 'object' && entry && 'LookupCode' in entry ? entry.LookupCode : '',
    );
    const name = new Intl.DateTimeFormat('en', { month: 'long' }).format(start).toUpperCase();
    return codes.find((code) => monthOf(code) === start.getMonth()) ?? name;
  }

  /** Keeps either a day number or a pattern in the record. With both, the rule would be ambiguous. */
  #setUsesPattern(isPattern: boolean): void {
    const values = this.#values;
    const start = this.#start;
    this.triggerItemValueChange('RecurEveryOptionFlag', String(!isPattern));
    if (isPattern) {
      this.#setValue('RecurDay', null);
      if (isEmpty(values.RecurPattern)) this.#setValue('RecurPattern', ordinalOf(start));
      if (isEmpty(values.RecurWeekday)) this.#setValue('RecurWeekday', weekdayCodes[start.getDay()]);
    } else {
      for (const name of ['RecurPattern', 'RecurWeekday']) this.#setValue(name, null);
      if (isEmpty(values.RecurDay)) this.#setValue('RecurDay', start.getDate());
    }
  }

  #populateEnd(): void {
    const { RecurNumberOfInstances, RecurEndDate } = this.#values;
    const end = this.setEndOfRecurrence.value;
    if (RecurNumberOfInstances) {
      end.value = 'AFTER_NUMBER_OF_OCCURRENCES';
    } else if (!isEmpty(RecurEndDate)) {
      end.value = 'BY_DATE';
    } else if (
      this.#form?.row.isNewRow() ||
      this.#form?.row.getSnapshot()?.RecurTypeCode !== this.#values.RecurTypeCode
    ) {
      // Only for new rules. An existing series without an end stays endless until the user ends it.
      this.#setValue('RecurNumberOfInstances', defaultCount);
      end.value = 'AFTER_NUMBER_OF_OCCURRENCES';
    }
  }

  #limitDays(): void {
    const month = monthOf(this.#values.RecurMonth);
    const isYearly = this.#values.RecurTypeCode === 'YEARLY';
    // Uses a leap year, since a series may take place on February 29.
    const max = isYearly && month !== undefined ? daysIn(2024, month) : 31;
    if (max === this.limit.daysOfMonth.max) return;
    this.limit.daysOfMonth = { min: 1, max, step: 1 };
    const day = this.fieldSetMapping.get('RecurDay');
    if (day) offerDays(day, max);
    if (Number(this.#values.RecurDay) > max) this.#setValue('RecurDay', max);
  }

  /** Shows the fields that the chosen rule needs. */
  #updateVisibleFields(): void {
    const values = this.#values;
    const type = this.#isRecurring ? values.RecurTypeCode : undefined;
    const isMonthly = type === 'MONTHLY' || type === 'YEARLY';
    const isPattern = isMonthly && !values.RecurDay && Boolean(values.RecurPattern);
    const isByDate = this.setEndOfRecurrence.value.peek() === 'BY_DATE';
    const show = (field: FormField | undefined, isShown: boolean) => {
      if (field) field.hidden.value = !isShown;
    };
    const find = (name: string) => this.fieldSetMapping.get(name);
    show(this.setRecurFreq, type === 'DAILY');
    show(this.weeklyLov, type === 'WEEKLY');
    show(this.monthlyLov, type === 'MONTHLY');
    show(this.yearlyLov, type === 'YEARLY');
    show(find('RecurFrequency'), type !== undefined && !(type === 'DAILY' && !isSet(values.RecurEveryOptionFlag)));
    show(find('RecurMonth'), type === 'YEARLY');
    show(find('RecurDay'), isMonthly && !isPattern);
    for (const name of ['RecurPattern', 'RecurWeekday']) show(find(name), isPattern);
    show(this.setEndOfRecurrence, type !== undefined);
    show(find('RecurNumberOfInstances'), type !== undefined && !isByDate);
    const endDate = find('RecurEndDate');
    show(endDate, type !== undefined);
    if (endDate) endDate.readonly.value = !isByDate;
    this.updateSummary();
  }

  /** Call this when the end of the appointment has changed. */
  updateSummary(): void {
    const hasAppointments = this.#isRecurring && !endsBeforeFirst(this.#values);
    this.summary.value = hasAppointments ? generateApptRecurPattern(this.#values) : [];
  }
}
