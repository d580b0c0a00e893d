/*
 * Turns sorted calendar entries into days with cards, for a range of the entries that can grow at
 * both ends. `open` and `update` set the range and `grow` widens it, and each then calls `#draw`,
 * which groups the entries by day and reuses the days and cards that are still right. The
 * constructor subscribes to lists of values and to pending transactions, which refresh the
 * existing cards until `end` is called. Entries must be sorted by day, since both the search for
 * the first one and the order of the days rely on it.
 */
import { batch, type ObservableArray, observableArray } from 'kxs/kxobservable';
import { type model, state } from 'vkcore';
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

/** Dates that are fewer days away than this are shown without the year. */
const daysWithoutYear = 180;

/** Returns "Yesterday", "Today" or "Tomorrow", or the date of any other day. */
export function nameDay(day: string, now = new Date()): string {
  const formatting = FormattingService.getInstance();
  // Has no sign, so yesterday and tomorrow both have the distance 1.
  const distance = Math.abs(daysBetween(now, toMoment(day)));
  if (distance <= 1) return formatting.formatDateRelative(day);
  // A day 179 days away has no year, and one 180 days away does.
  return formatting.formatWeekday(day, distance < daysWithoutYear ? undefined : 'numeric');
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
  /**
   * Exclusive: a range from 2 to 5 covers the entries 2, 3 and 4.
   */
  #end = 0;
  /**
   * Finds the card of an entry that was drawn before without comparing contents. Reloaded entries
   * are new objects, for which `#cardsById` finds the card if the content is the same.
   */
  readonly #cardsByEntry = new WeakMap<Entry, AppointmentCard>();
  readonly #cardsById = new Map<string, { readonly card: AppointmentCard; readonly content: string }>();

  readonly #unsubscribers: readonly (() => void)[];

  constructor(private readonly plan: CalendarPlan) {
    const { objectName, template } = plan;
    // The callbacks read `items` when they run, so they reach the cards that exist at that time.
    // Cards made later read the store themselves in `#makeCard`.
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
        (transactions) => updateSyncStatusForList(observableArray(this.items), transactions, objectName),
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
    const firstIndex = entries.findIndex(({ day }) => day >= from);
    // With entries on the 10th, 12th and 15th, the 13th gives index 2. The 20th finds none and
    // falls back to the last entry, and an empty list gives 0.
    const first = firstIndex < 0 ? Math.max(0, entries.length - 1) : firstIndex;
    const previousEntries = this.#entries.slice(this.#first, this.#end);
    // Compares the old range with the new entries, position by position from the new start. If the
    // fourth of six entries differs, three are kept. If none does, all six are.
    const firstChanged = previousEntries.findIndex((entry, index) => {
      const next = entries[first + index];
      return !next || idOf(next) !== idOf(entry);
    });
    const unchangedCount = firstChanged < 0 ? previousEntries.length : firstChanged;
    this.#entries = entries;
    this.#first = first;
    // Draws at least one entry, so that there is something to grow from, but doesn't go beyond the
    // end of the list.
    this.#end = Math.min(first + Math.max(1, unchangedCount), entries.length);
    this.#draw();
  }

  /** Replaces the entries, and keeps the visible days in view. */
  update(entries: readonly Entry[]): void {
    // Needs the old entries as well as the new ones, so it must run before they are replaced.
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
    // Stops at the ends of the list: with 25 entries, growing from 20 by 10 ends at 25.
    if (direction === 'next') this.#end = Math.min(this.#end + count, this.#entries.length);
    else this.#first = Math.max(0, this.#first - count);
    this.#draw();
  }

  #draw(): void {
    const current = new Map(this.days.peek().map((each) => [each.day, each]));
    const cards = new Map<string, AppointmentCard[]>();
    for (const entry of this.#entries.slice(this.#first, this.#end)) {
      const cardsOfDay = cards.get(entry.day) ?? [];
      // Also set for an entry without a row, so that a free day appears with its heading and no
      // cards. The map keeps the order in which days are added, which is that of the entries.
      cards.set(entry.day, cardsOfDay);
      if (entry.row) cardsOfDay.push(this.#cardOf(entry, entry.row));
    }
    // Observers see the days and their cards change together.
    batch(() => {
      const days = [...cards].map(([day, cardsOfDay]) => {
        const heading = nameDay(day);
        // A day keeps its object while its heading is the same, and just its cards are replaced.
        // The heading can't be changed, so a new one needs a new object.
        const previous = current.get(day);
        // "Tomorrow" becomes "Today" at midnight.
        const calendarDay =
          previous?.heading === heading ? previous : { day, heading, cards: observableArray<AppointmentCard>() };
        replaceItems(calendarDay.cards, cardsOfDay);
        return calendarDay;
      });
      replaceItems(this.days, days);
    });
  }

  /**
   * Looks for the card by entry, then by ID and content, and makes a new one if neither finds it.
   */
  #cardOf(entry: Entry, row: model.Row): AppointmentCard {
    const existingCard = this.#cardsByEntry.get(entry);
    if (existingCard) return existingCard;
    const id = idOf(entry);
    // Compares contents, since rows are changed in place, and the server's answer is mostly the same as the device's.
    const content = JSON.stringify(row.currentValues);
    const previous = this.#cardsById.get(id);
    const card = previous?.content === content ? previous.card : this.#makeCard(id, entry.day, row);
    // Also stored for a reused card, so that the next draw finds it by its entry.
    this.#cardsById.set(id, { card, content });
    this.#cardsByEntry.set(entry, card);
    return card;
  }

  #makeCard(id: string, day: string, row: model.Row): AppointmentCard {
    const { objectName, template, actions } = this.plan;
    // Takes the current values and sync status, because the subscriptions refresh only cards that
    // are already in `days`.
    const { lov, ptq } = state.store.getState();
    const item = makeItem(template);
    const statuses = readSyncStatus(ptq.transactions?.data, objectName);
    fillCard(item, row, { objectType: objectName, lovs: new ListsOfValues(lov[objectName]), actions, statuses });
    // The times depend on the day, so an appointment over midnight gets a different card for each
    // of its two days.
    return { id, day, item, times: readTimes(row, day), answer: readAnswer(row) };
  }
}
