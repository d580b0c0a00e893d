import { batch, type ObservableArray, observableArray } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
import { getTextLocale } from '../../i18n/textLocale.ts';
import type { ContextualAction } from '../../layout/contextualAction.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { daysBetween, toMoment } from '../../shell/formatting/moments.ts';
import { fillCard } from '../../templates/fill/fillList.ts';
import { populateLovDataIntoListTemplate } from '../../templates/fill/refreshLovs.ts';
import { readSyncStatus, updateSyncStatusForList } from '../../templates/fill/syncStatus.ts';
import { getLovFields } from '../../templates/findItems.ts';
import { type ItemTemplate, makeItem, replaceItems, type TemplateItem } from '../../templates/templateItem.ts';
import { ListsOfValues } from '../../templates/values/listsOfValues.ts';
import { type AppointmentCard, readAnswer, readTimes } from './appointmentCard.ts';
import type { CalendarEntry } from './appointmentRows.ts';
import { findSameRange, idOf } from './shownEntries.ts';

export interface CalendarDay {
  /** Such as "2026-03-10". */
  readonly day: string;
  readonly heading: string;
  /** Empty on a day without appointments. */
  readonly cards: ObservableArray<AppointmentCard>;
}

type Entry = CalendarEntry<model.Row>;

/** Days that are closer than this are shown without the year. */
const daysWithoutYear = 180;

/** Returns a relative name from yesterday to tomorrow, and otherwise the date. */
export function nameDay(day: string, now = new Date()): string {
  const moment = toMoment(day);
  if (Math.abs(daysBetween(now, moment)) <= 1) return FormattingService.getInstance().formatDateRelative(day);
  const year = Math.abs(daysBetween(now, moment)) < daysWithoutYear ? undefined : 'numeric';
  const format = { weekday: 'long', day: 'numeric', month: 'long', year } as const;
  return new Intl.DateTimeFormat(getTextLocale(), format).format(moment);
}

export interface CalendarPlan {
  readonly objectName: string;
  readonly template: ItemTemplate;
  readonly actions: readonly ContextualAction[];
}

/**
 * The part of the calendar that has cards. There may be thousands of appointments, so cards are added a few at a time,
 * as the user scrolls.
 */
export class CalendarDays {
  readonly days = observableArray<CalendarDay>();

  #entries: readonly Entry[] = [];
  /** Range of the entries that have cards. */
  #first = 0;
  #end = 0;
  readonly #cards = new WeakMap<Entry, AppointmentCard>();
  readonly #known = new Map<string, { readonly card: AppointmentCard; readonly content: string }>();

  readonly #unsubscribers: readonly (() => void)[];

  constructor(private readonly plan: CalendarPlan) {
    const { objectName, template } = plan;
    this.#unsubscribers = [
      ...getLovFields(template).map((field) =>
        state.follow(
          ({ lov }) => lov[objectName]?.[field.name]?.data,
          () =>
            populateLovDataIntoListTemplate(observableArray(this.items), field, state.store.getState().lov[objectName]),
        ),
      ),
      state.follow(
        ({ ptq }) => ptq.transactions?.data,
        (waiting) => updateSyncStatusForList(observableArray(this.items), waiting, objectName),
      ),
    ];
  }

  end(): void {
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
  }

  private get items(): readonly TemplateItem[] {
    return this.days.peek().flatMap(({ cards }) => cards.peek().map(({ item }) => item));
  }

  /** Starts again at the first entry on or after this day. Keeps cards that are already in the right place. */
  open(entries: readonly Entry[], from: string): void {
    const at = entries.findIndex(({ day }) => day >= from);
    const first = at < 0 ? Math.max(0, entries.length - 1) : at;
    const shown = this.#entries.slice(this.#first, this.#end);
    const changed = shown.findIndex((entry, index) => {
      const next = entries[first + index];
      return !next || idOf(next) !== idOf(entry);
    });
    const kept = changed < 0 ? shown.length : changed;
    this.#entries = entries;
    this.#first = first;
    this.#end = Math.min(first + Math.max(1, kept), entries.length);
    this.#draw();
  }

  /** Replaces the entries, and keeps the visible days in view. */
  update(entries: readonly Entry[]): void {
    const { first, end } = findSameRange({ first: this.#first, end: this.#end }, this.#entries, entries);
    this.#entries = entries;
    this.#first = first;
    this.#end = end;
    this.#draw();
  }

  canGrow(direction: 'next' | 'previous'): boolean {
    return direction === 'next' ? this.#end < this.#entries.length : this.#first > 0;
  }

  grow(direction: 'next' | 'previous', count: number): void {
    if (direction === 'next') this.#end = Math.min(this.#end + count, this.#entries.length);
    else this.#first = Math.max(0, this.#first - count);
    this.#draw();
  }

  #draw(): void {
    const current = new Map(this.days.peek().map((each) => [each.day, each]));
    const cards = new Map<string, AppointmentCard[]>();
    for (const entry of this.#entries.slice(this.#first, this.#end)) {
      const ofDay = cards.get(entry.day) ?? [];
      cards.set(entry.day, ofDay);
      if (entry.row) ofDay.push(this.#cardOf(entry, entry.row));
    }
    batch(() => {
      const days = [...cards].map(([day, ofDay]) => {
        const shown = current.get(day) ?? { day, heading: nameDay(day), cards: observableArray<AppointmentCard>() };
        replaceItems(shown.cards, ofDay);
        return shown;
      });
      replaceItems(this.days, days);
    });
  }

  #cardOf(entry: Entry, row: model.Row): AppointmentCard {
    const made = this.#cards.get(entry);
    if (made) return made;
    const id = idOf(entry);
    // Compares contents, since rows are changed in place, and the server's answer is mostly the same as the device's.
    const content = JSON.stringify(row.currentValues);
    const known = this.#known.get(id);
    const card = known?.content === content ? known.card : this.#makeCard(id, entry.day, row);
    this.#known.set(id, { card, content });
    this.#cards.set(entry, card);
    return card;
  }

  #makeCard(id: string, day: string, row: model.Row): AppointmentCard {
    const { objectName, template, actions } = this.plan;
    const { lov, ptq } = state.store.getState();
    const item = makeItem(template);
    const statuses = readSyncStatus(ptq.transactions?.data, objectName);
    fillCard(item, row, { objectType: objectName, lovs: new ListsOfValues(lov[objectName]), actions, statuses });
    return { id, item, times: readTimes(row, day), answer: readAnswer(row) };
  }
}
