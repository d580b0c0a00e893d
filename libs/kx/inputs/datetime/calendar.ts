/*
 * Shows a calendar with a day, month or year view and turns clicks, keys and swipes into changes
 * of the focused day, the view or the displayed months. Keys pressed in a table become commands
 * through commandOf, while other events are matched to elements with a data-handler attribute.
 * Navigation ends in draw, which reads the owner's settings again, fits the state to the limits
 * and replaces the whole content. The owner is told about a chosen day or a request to close, and
 * must react itself.
 */
import { attachGestures, RecognizedGestureEvent } from '../../widget/gestures/elementGestures.ts';
import { type CalendarCommand, type CalendarView, commandOf } from './calendarKeys.ts';
import { chooseMonths } from './calendarRange.ts';
import { type CalendarSettings, decadeOf, makeView } from './calendarViews.ts';
import { type Day, inMonth, monthNumber, moveDay, type Period } from './day.ts';
import { makeNode } from './pickerNodes.ts';
import './calendar.css';

export interface CalendarOwner {
  /** Called before each rendering. */
  getSettings(): CalendarSettings;
  /**
   * Choosing a day in the table doesn't redraw the calendar, so a changed selection shows only
   * after the next drawing.
   */
  selectDay(day: Day, event: Event): void;
  close(): void;
}

const consume = (event: Event) => {
  event.preventDefault();
  event.stopPropagation();
};

const isActivation = (event: Event) => !(event instanceof KeyboardEvent) || event.key === 'Enter' || event.key === ' ';

/** A calendar from which users choose a day, and can jump to a month or year. */
export class Calendar {
  readonly element: HTMLElement;
  /**
   * Stays in place while draw replaces its children, so the listeners added once in the
   * constructor also serve all later content.
   */
  readonly #content: HTMLElement;
  #view: CalendarView = 'day';
  /** The view from which the year view was opened. Choosing a year returns to it. */
  #viewBeforeYears: CalendarView = 'day';
  #focusedDay: Day = { year: 1970, month: 0, day: 1 };
  /**
   * Number of the first displayed month, as from monthNumber. While undefined, chooseMonths places
   * the focused month at the configured position.
   */
  #firstMonth: number | undefined;
  #settings: CalendarSettings;

  constructor(
    private readonly id: string,
    private readonly owner: CalendarOwner,
  ) {
    // The owner must be able to return settings here already, before it has received the new
    // calendar.
    this.#settings = owner.getSettings();
    this.#content = makeNode('div', { id, class: 'kx-datepicker-content', role: 'region' });
    this.element = makeNode('div', {}, this.#content);
    this.#content.addEventListener('click', (event) => this.#handleEvent(event));
    this.#content.addEventListener('keydown', (event) => this.#handleEvent(event));
    attachGestures(this.#content, { swipe: 'horizontal' });
    this.#content.addEventListener('swipe', (event) => {
      if (!(event instanceof RecognizedGestureEvent)) return;
      // Content follows the finger: a swipe to the left shows the next page, or the previous one
      // if the reading direction is from right to left.
      const isToLeft = event.gesture.deltaX < 0;
      this.#turnPage(isToLeft === this.#settings.isRtl ? -1 : 1);
    });
  }

  /** Resets the calendar to the month of a day. */
  open(day: Day): void {
    this.#focusedDay = day;
    this.#firstMonth = undefined;
    this.draw('day');
  }

  /** Moves to a day that wasn't chosen in the table, such as today. */
  showDay(day: Day): void {
    // Unlike open, keeps #firstMonth, so the displayed months don't shift if the day is already
    // among them.
    this.#focusedDay = day;
    this.draw('day');
  }

  draw(view = this.#view): void {
    this.#view = view;
    const settings = this.owner.getSettings();
    this.#settings = settings;
    const { firstMonth, focusedDay } = chooseMonths(this.#focusedDay, {
      ...settings,
      firstShownMonth: this.#firstMonth,
    });
    // The adjusted values are stored, so that the next key or page turn starts from what is
    // displayed and not from a month outside the limits.
    this.#firstMonth = firstMonth;
    this.#focusedDay = focusedDay;
    // Must be read before the children are replaced, because removing the focused element loses
    // the focus.
    const hadFocus = this.#content.contains(document.activeElement);
    const content = makeView(view, { id: this.id, focusedDay, firstMonth }, settings);
    const months = view === 'day' ? settings.count : 1;
    this.element.className = `kx-datepicker-popup${months > 1 ? ` kx-datepicker-multi kx-datepicker-multi-${months}` : ''}`;
    this.#content.ariaLabel = settings.texts.calendar;
    this.#content.replaceChildren(makeNode('div', { class: 'kx-datepicker-wrapper' }, ...content));
    if (hadFocus) this.focus();
  }

  focus(): void {
    const tables = [...this.#content.querySelectorAll<HTMLElement>('.kx-datepicker-calendar')];
    // With several months displayed, the table that has an active descendant gets the focus,
    // otherwise the first one.
    const table = tables.find((each) => each.hasAttribute('aria-activedescendant')) ?? tables[0];
    table?.focus({ preventScroll: true });
  }

  #handleEvent(event: Event): void {
    const { target } = event;
    if (!(target instanceof Element)) return;
    if (event instanceof KeyboardEvent && target.closest('.kx-datepicker-calendar')) {
      this.#handleKey(event);
      return;
    }
    const button = target.closest<HTMLElement>('[data-handler]');
    // Links that only look disabled must not navigate either.
    if (event.type === 'click' && target.closest('a')) event.preventDefault();
    // The data-event attribute lists the event types that the element reacts to, in one string.
    // Other events pass through untouched.
    if (!button?.dataset.event?.includes(event.type)) return;
    if (event instanceof KeyboardEvent) {
      // Returns before the event is consumed, so that Tab can still leave the button.
      if (event.key === 'Tab') return;
      if (event.key === 'Escape') {
        this.owner.close();
        return;
      }
    }
    // Disabled buttons consume their events too, they just aren't activated.
    consume(event);
    const isDisabled = button.ariaDisabled === 'true';
    if (isActivation(event) && !isDisabled) this.#activate(button, event);
  }

  #activate({ dataset }: HTMLElement, event: Event): void {
    // Attributes that an element lacks become NaN here, so each case may use only the parts that
    // its element provides.
    const day: Day = { year: Number(dataset.year), month: Number(dataset.month), day: Number(dataset.date) };
    switch (dataset.handler) {
      case 'prev':
        this.#turnPage(-1);
        break;
      case 'next':
        this.#turnPage(1);
        break;
      case 'today':
        this.#chooseToday(event);
        break;
      case 'selectDay':
        // Set before the owner is called, so that a drawing started by the owner already focuses
        // the chosen day.
        this.#focusedDay = day;
        this.owner.selectDay(day, event);
        break;
      case 'selectMonth':
        this.#chooseMonth(day, 'day');
        break;
      case 'selectYear':
        this.#chooseMonth({ ...day, month: this.#focusedDay.month }, this.#viewBeforeYears);
        break;
      case 'selectMonthHeader':
        this.draw(this.#view === 'month' ? 'day' : 'month');
        break;
      case 'selectYearHeader':
        // Remembers only the day or month view. Otherwise choosing a year could lead back to the
        // year view.
        if (this.#view !== 'year') this.#viewBeforeYears = this.#view;
        this.draw(this.#view === 'year' ? 'day' : 'year');
        break;
    }
  }

  /** Chooses today. If the field excludes this day, only shows it. */
  #chooseToday(event: Event): void {
    const { today, getMark } = this.#settings;
    this.showDay(today);
    // A day without a mark counts as enabled.
    if (!getMark(today)?.disabled) this.owner.selectDay(today, event);
  }

  #chooseMonth(month: Day, view: CalendarView): void {
    // Keeps the day of the month where possible: with the 31st focused, choosing February 2026
    // focuses the 28th.
    this.#focusedDay = inMonth(monthNumber(month), this.#focusedDay.day);
    this.draw(view);
  }

  /** Moves to the next or previous page of the view: some months, a year or a decade. */
  #turnPage(direction: number): void {
    const previousFirstMonth = this.#firstMonth;
    if (this.#view === 'day') this.#moveFocus(direction * this.#settings.step, 'M');
    else this.#moveFocus(direction * (this.#view === 'year' ? 10 : 1), 'Y');
    // The limits can hold the months in place. Then nothing has turned, and the classes for a
    // turned page are left out.
    if (this.#firstMonth === previousFirstMonth) return;
    const isToLeft = direction > 0 !== this.#settings.isRtl;
    // Must follow the drawing in #moveFocus, since the classes belong on the newly created
    // wrapper.
    this.#content.firstElementChild?.classList.add(
      'kx-datepicker-turned',
      ...(isToLeft ? [] : ['kx-datepicker-turned-back']),
    );
  }

  /**
   * Shifts both the focused day and the first month, so the focus keeps its place among the
   * months. With April to June displayed and May focused, a step of 3 months leads to July to
   * September with August focused. Moves by days leave the first month to chooseMonths.
   */
  #moveFocus(offset: number, period: Period): void {
    const previousMonth = monthNumber(this.#focusedDay);
    this.#focusedDay = moveDay(this.#focusedDay, offset, period);
    // The displayed months move together with the focused one.
    if (period !== 'D' && this.#firstMonth !== undefined)
      this.#firstMonth += monthNumber(this.#focusedDay) - previousMonth;
    this.draw();
  }

  #handleKey(event: KeyboardEvent): void {
    const command = commandOf(this.#view, event, this.#settings);
    // Unknown keys keep their normal effect in the browser. A command of kind 'none' is consumed
    // below but does nothing.
    if (!command) return;
    consume(event);
    this.#runCommand(command, event);
  }

  #runCommand(command: CalendarCommand, event: Event): void {
    switch (command.kind) {
      case 'move':
        this.#moveFocus(command.offset, command.period);
        break;
      case 'edge':
        this.#focusedDay = this.#getEdgeDay(command.isEnd);
        this.draw();
        break;
      case 'select': {
        // Takes the same path as a click. A highlighted cell without a handler can't be chosen, so
        // the key then has no effect.
        const cell = this.#content.querySelector<HTMLElement>('.kx-datepicker-days-cell-over[data-handler]');
        if (cell) this.#activate(cell, event);
        break;
      }
      case 'today':
        this.#content.querySelector<HTMLElement>('.kx-datepicker-current')?.focus();
        break;
      case 'close':
        this.owner.close();
        break;
    }
  }

  #getEdgeDay(isEnd: boolean): Day {
    const { year, month, day } = this.#focusedDay;
    // inMonth shortens 31 to the length of the month, so this also finds the last day of February.
    if (this.#view === 'day') return inMonth(monthNumber(this.#focusedDay), isEnd ? 31 : 1);
    if (this.#view === 'month') return inMonth(monthNumber({ year, month: isEnd ? 11 : 0 }), day);
    return inMonth(monthNumber({ year: decadeOf(year) + (isEnd ? 9 : 0), month }), day);
  }
}
