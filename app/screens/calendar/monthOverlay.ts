/*
 * Opens a date picker inside a host element and reports the day the user picks. A pick arrives
 * either as the picker's value change or as a click on the day it was opened with, and both lead
 * through `#pick` to `onPick`. While the picker is open, changes to its DOM make `populateDots`
 * request counts for the displayed month, and a change of `dateDots` hands the picker a new
 * formatter. `#close` holds the cleanup for the open picker.
 */
import { createWidget, removeNode } from 'kxs/kxcomponentcore';
import { InputDate } from 'kxs/kxdatetimepicker';
import { LocaleData } from 'kxs/kxlocaledata';
import { observable } from 'kxs/kxobservable';
import { say } from '../../i18n/calendar.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { CALENDAR_CLOSE_MONTH_OVERLAY, CALENDAR_MONTH_OVERLAY_SELECTION } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { toDayKey } from './appointmentRows.ts';
import type { DayCounts } from './dayCounts.ts';

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** A month above the list, in which the user picks a day. */
export class MonthOverlay {
  readonly showingMonth = observable(false);
  #close = () => {};

  constructor(
    private readonly objectName: string,
    private readonly counts: DayCounts,
    private readonly onPick: (day: string) => void,
  ) {}

  /**
   * Call this only while no month is open: it replaces `#close` without running it, so an earlier
   * picker would stay in the page.
   */
  showMonthOverlay(host: HTMLElement, day: string): void {
    logGesture(Constants.CALENDAR_OPEN_MONTH_OVERLAY, this.objectName);
    const element = document.createElement('div');
    host.append(element);
    const { dateDots } = this.counts;
    // Returns a new function each time. Otherwise, the picker wouldn't redraw its days.
    const markDays =
      () =>
      ({ fullYear, month, date }: { readonly fullYear: number; readonly month: number; readonly date: number }) =>
        dateDots.peek().has(`${fullYear}-${twoDigits(month)}-${twoDigits(date)}`)
          ? { className: 'dots', tooltip: say('calendar.HAS_APPOINTMENTS') }
          : null;
    const picker = createWidget(InputDate, element, {
      value: day,
      dayNarrow: LocaleData.getDayNames('abbreviated'),
      dayFormatter: markDays(),
      optionChange: (_event, { option, value }) => {
        if (option === 'value' && typeof value === 'string') this.#pick(value);
      },
    });
    const ended = new AbortController();
    const { signal } = ended;
    // The click handler can only pick `day`, so this control counts as the chosen day only if
    // `day` is today.
    const todayLink = day === toDayKey(new Date()) ? ', .kx-datepicker-current' : '';
    const chosenDay = `td.kx-datepicker-current-day[data-handler="selectDay"]${todayLink}`;
    const isChosenDay = ({ target }: Event) => target instanceof Element && target.closest(chosenDay) !== null;
    // The picker sends no event when the user picks the selected day again.
    element.addEventListener('click', (event) => isChosenDay(event) && this.#pick(day), { capture: true, signal });
    const observer = new MutationObserver(() => this.populateDots(element));
    observer.observe(element, { childList: true, subtree: true });
    const stopFollowing = dateDots.subscribe(() => picker.option('dayFormatter', markDays()));
    // Following and observing stop before the element goes, so taking the picker apart can't start
    // another count.
    this.#close = () => {
      stopFollowing();
      observer.disconnect();
      ended.abort();
      removeNode(element);
    };
    // The observer starts after the picker is created, so the first month is counted here.
    this.populateDots(element);
    this.showingMonth.value = true;
  }

  /** Pass the event of the control that closes the month, or nothing after a day was picked. */
  closeMonth(event?: Event): void {
    logGesture(event ? CALENDAR_CLOSE_MONTH_OVERLAY : CALENDAR_MONTH_OVERLAY_SELECTION, this.objectName);
    // The picker is still handling the picked day.
    queueMicrotask(() => this.end());
  }

  /** Counts the appointments around the shown month. */
  populateDots(element: Element): void {
    const cell = element.querySelector<HTMLElement>(
      'td.kx-enabled[data-handler="selectDay"]:not(.kx-datepicker-other-month)',
    );
    if (!cell) return;
    // `Date` counts months from zero, so a `data-month` of "2" means 1 March.
    this.counts.currentDate = new Date(Number(cell.dataset.year), Number(cell.dataset.month), 1);
    this.counts.fetchAggregation();
    this.counts.markMonth(this.counts.currentDate);
  }

  end(): void {
    this.#close();
    // Makes a repeated call harmless, for example when the screen ends after the month was closed.
    this.#close = () => {};
    this.showingMonth.value = false;
  }

  #pick(day: string): void {
    // Comes first so that its microtask removes the picker before any microtask that `onPick`
    // queues, such as the one that moves the focus.
    this.closeMonth();
    this.onPick(day);
  }
}
