/*
 * Builds the DOM nodes of a calendar popup in one of three views: days, months or years.
 * `makeView` picks a builder, which turns the drawn state and the settings into a title, paging
 * arrows, a grid and an optional footer. All three grids pass through `makeCell` and `makeTable`.
 * No listeners are attached here: `data-handler`, `data-event` and the `data-` date attributes
 * name the action and its day. Nothing is kept between calls, so a change of month, focus or
 * selection needs a new call.
 */
import type { CalendarView } from './calendarKeys.ts';
import { _getYearRange, _isInRange, type DayLimits, isWithin } from './calendarRange.ts';
import { type Day, inMonth, isSameDay, monthNumber, moveDay, weekdayOf, weekNumber } from './day.ts';
import { makeLink, makeNode } from './pickerNodes.ts';

/**
 * What `getMark` can add to a day. `disabled` can only take a day away: a day outside the limits
 * stays unselectable whatever the mark says.
 */
export interface DayMark {
  readonly disabled?: boolean;
  readonly className?: string;
  readonly tooltip?: string;
}

/** Settings of a calendar, based on the current state of its field. */
export interface CalendarSettings extends DayLimits {
  readonly today: Day;
  readonly selected: Day | undefined;
  readonly isDisabled: boolean;
  readonly isRtl: boolean;
  /** Number of displayed months. */
  readonly count: number;
  /** Position of the focused month among the displayed ones. */
  readonly position: number;
  /** Number of months that the arrows move by. A key with both Ctrl and Alt moves by `bigStep` months. */
  readonly step: number;
  readonly bigStep: number;
  readonly footerLayout: string;
  readonly canChangeMonth: boolean;
  readonly canChangeYear: boolean;
  readonly hasWeekNumbers: boolean;
  readonly yearRange: string;
  readonly firstDayOfWeek: number;
  readonly isMonthFirst: boolean;
  readonly names: Readonly<Record<'months' | 'shortMonths' | 'days' | 'shortDays', readonly string[]>>;
  readonly texts: Readonly<Record<'today' | 'week' | 'previous' | 'next' | 'calendar', string>>;
  readonly writeYear: (year: number, month: number) => string;
  readonly writeNumber: (value: number) => string;
  readonly getMark: (day: Day) => DayMark | null | undefined;
}

/**
 * The part of the calendar that moves while the user browses. `firstMonth` and `focusedDay` are
 * independent, so the focused day can lie outside the displayed months.
 */
export interface DrawnState {
  /** Prefix for the ids of the calendar's parts. */
  readonly id: string;
  readonly focusedDay: Day;
  /** First displayed month, as returned by `monthNumber`. */
  readonly firstMonth: number;
}

/**
 * Input of `makeCell`, shared by the three views. In the month and year views, `day` is the first
 * day of a month, because a cell there stands for a whole period.
 */
interface Cell {
  readonly id: string;
  readonly text: string;
  readonly day: Day;
  readonly handler: string;
  readonly isFocused: boolean;
  readonly isSelected: boolean;
  readonly isUnselectable: boolean;
  readonly className?: string | undefined;
  readonly tooltip?: string | undefined;
}

/**
 * Creates one grid cell. The `td` carries the id that `aria-activedescendant` points to, and also
 * the date attributes, while the link inside it takes the focus.
 */
function makeCell(cell: Cell, { isDisabled }: CalendarSettings): HTMLTableCellElement {
  const { id, text, day, isFocused, isSelected } = cell;
  // An inactive cell gets a plain `span` and no `data-` attributes, so it offers neither a link
  // nor an action. It can still be marked as selected or focused.
  const isInactive = cell.isUnselectable || isDisabled;
  const classes = [
    isInactive ? 'kx-datepicker-unselectable kx-disabled' : 'kx-enabled',
    isFocused && 'kx-datepicker-days-cell-over',
    isSelected && 'kx-datepicker-current-day',
    cell.className,
  ];
  // Only the focused cell's link has tabindex 0, so the Tab key stops once in the grid instead of
  // at every day.
  const content = isInactive
    ? makeNode('span', { class: 'kx-disabled' }, text)
    : makeLink(isSelected ? 'kx-selected' : '', { tabindex: isFocused ? '0' : '-1' }, text);
  return makeNode(
    'td',
    {
      role: 'gridcell',
      id,
      class: classes.filter(Boolean).join(' '),
      title: cell.tooltip,
      'aria-disabled': String(isInactive),
      'aria-selected': String(isSelected),
      ...(!isInactive && {
        'data-handler': cell.handler,
        'data-event': 'click',
        'data-date': String(day.day),
        'data-month': String(day.month),
        'data-year': String(day.year),
      }),
    },
    content,
  );
}

/**
 * Wraps rows in the grid element that names the key handler for the whole table. `labelId` must be
 * the id passed to `makeTitle`, and `activeId` the id of a cell in this table, or the references
 * for screen readers lead nowhere.
 */
function makeTable(
  className: string,
  labelId: string,
  activeId: string | undefined,
  isDisabled: boolean,
  ...children: readonly Node[]
): HTMLTableElement {
  return makeNode(
    'table',
    {
      class: `kx-datepicker-calendar ${className} ${isDisabled ? 'kx-disabled' : 'kx-enabled kx-default'}`,
      tabindex: '-1',
      role: 'grid',
      'aria-readonly': 'true',
      'aria-labelledby': labelId,
      'aria-activedescendant': activeId,
      'data-handler': 'calendarKey',
      'data-event': 'keydown',
    },
    ...children,
  );
}

const makeRow = (...cells: readonly Node[]) => makeNode('tr', { role: 'row' }, ...cells);

function makeTitle(month: Day, labelId: string, settings: CalendarSettings): HTMLElement {
  const { names, isDisabled, isMonthFirst } = settings;
  // Without a handler, the part becomes plain text. The `&&` in the calls below passes `false`
  // when the month or the year can't be changed.
  const part = (className: string, text: string, handler: string | false) =>
    handler
      ? makeLink(className, { isDisabled, 'data-handler': handler, 'data-event': 'click keydown' }, text)
      : makeNode('span', { class: className }, text);
  const name = names.months[month.month] ?? '';
  const year = settings.writeYear(month.year, month.month);
  const parts = [
    part('kx-datepicker-month', name, settings.canChangeMonth && 'selectMonthHeader'),
    part('kx-datepicker-year', year, settings.canChangeYear && 'selectYearHeader'),
  ];
  // The visible parts may be links and may be reversed, so the grid is labelled by this hidden
  // text, which has the month before the year in either order.
  const label = makeNode('span', { id: labelId, class: 'kx-helper-hidden-accessible' }, `${name} ${year}`);
  // A title in another script than the page's keeps its own reading direction.
  const attributes = { class: 'kx-datepicker-title', dir: 'auto' };
  // `toReversed` returns a copy, so `parts` keeps its order.
  const title = makeNode('div', attributes, ...(isMonthFirst ? parts : parts.toReversed()));
  title.append(label);
  return title;
}

/**
 * Whether each arrow has somewhere to go. The unit depends on the view: months for days, years for
 * months and decades for years.
 */
interface Paging {
  readonly canGoBack: boolean;
  readonly canGoForward: boolean;
}

/** Creates a header with the title, followed by the arrows. */
function makeHeader(title: HTMLElement, paging: Paging | undefined, settings: CalendarSettings): HTMLElement {
  const { texts, isDisabled } = settings;
  const arrow = (name: 'prev' | 'next', text: string, isEnabled: boolean) =>
    makeLink(`kx-datepicker-${name}-icon kx-component-icon kx-clickable-icon-nocontext`, {
      isDisabled: isDisabled || !isEnabled,
      'aria-label': text,
      title: text,
      'data-handler': name,
      'data-event': 'click keydown',
    });
  const header = makeNode('div', { class: 'kx-datepicker-header' }, title);
  if (paging) {
    header.append(arrow('prev', texts.previous, paging.canGoBack), arrow('next', texts.next, paging.canGoForward));
  }
  return header;
}

/**
 * Returns a list so that callers can spread it; it is empty when there is no link to today. The
 * remaining settings are collected in `limits`, which thereby holds `min` and `max`.
 */
function makeFooter({
  footerLayout,
  today,
  yearRange,
  texts,
  isDisabled,
  ...limits
}: CalendarSettings): readonly Node[] {
  // The layout is searched as text, so "today" counts anywhere in it. The link is also left out
  // when today is outside the limits or the year range.
  if (!footerLayout.includes('today') || !_isInRange(today, yearRange, limits)) return [];
  const link = makeLink(
    'kx-datepicker-current kx-priority-secondary',
    { isDisabled, 'data-handler': 'today', 'data-event': 'click keydown' },
    texts.today,
  );
  return [makeNode('div', { class: 'kx-datepicker-buttonpane' }, link)];
}

function makeWeekdays({ names, firstDayOfWeek, hasWeekNumbers, texts }: CalendarSettings): HTMLElement {
  // Weekdays count from 0 for Sunday, as in `weekdayOf`. With `firstDayOfWeek` 6, the order is 6,
  // 0, 1, 2, 3, 4, 5.
  const days = Array.from({ length: 7 }, (_, index) => (firstDayOfWeek + index) % 7);
  const heads = days.map((day) =>
    makeNode(
      'th',
      { role: 'columnheader', scope: 'col', 'aria-label': names.days[day], title: names.days[day] },
      names.shortDays[day] ?? '',
    ),
  );
  const week = makeNode('th', { role: 'columnheader', scope: 'col', class: 'kx-datepicker-week-col' }, texts.week);
  // The week column here and the one in the rows of `makeMonth` depend on the same setting. If
  // only one of them changed, the days would no longer stand below their names.
  return makeNode('thead', { role: 'presentation' }, makeRow(...(hasWeekNumbers ? [week] : []), ...heads));
}

/**
 * Creates the grid of one month. `month` is a month number, so the id of the label must be built
 * from it exactly as in `makeDayView`.
 */
function makeMonth(month: number, state: DrawnState, settings: CalendarSettings): HTMLTableElement {
  const { count, firstDayOfWeek, hasWeekNumbers } = settings;
  const { id, focusedDay } = state;
  const firstDay = inMonth(month, 1);
  // Goes back to the start of the week that contains the first. March 1, 2026 is a Sunday (0);
  // with weeks from Monday (1), (0 - 1 + 7) % 7 = 6, so the grid starts on February 23. Adding 7
  // keeps the remainder from being negative.
  const firstCellDay = moveDay(firstDay, -((weekdayOf(firstDay) - firstDayOfWeek + 7) % 7), 'D');
  // Used for the cells and for the active descendant, so both ids agree. The month counts from 0:
  // March 10, 2026 ends in "-2026-2-10".
  const cellId = (day: Day) => `${id}-${day.year}-${day.month}-${day.day}`;
  // Always renders six weeks. Otherwise the arrows would move away from the user's finger when the month changes.
  const rows = Array.from({ length: 6 }, (_, row) => {
    const firstOfRow = moveDay(firstCellDay, row * 7, 'D');
    const cells: Node[] = Array.from({ length: 7 }, (_, index) => {
      const cellDay = moveDay(firstOfRow, index, 'D');
      const isOtherMonth = monthNumber(cellDay) !== month;
      // With several months, the day is already shown in its own month.
      if (isOtherMonth && count > 1) return makeNode('td', { role: 'gridcell', class: 'kx-datepicker-other-month' });
      // Asked once for each day that is drawn, including days of adjacent months when a single
      // month is displayed.
      const mark = settings.getMark(cellDay);
      return makeCell(
        {
          id: cellId(cellDay),
          text: settings.writeNumber(cellDay.day),
          day: cellDay,
          handler: 'selectDay',
          isFocused: isSameDay(cellDay, focusedDay),
          isSelected: isSameDay(cellDay, settings.selected),
          isUnselectable: mark?.disabled === true || !isWithin(cellDay, settings),
          className: [
            isOtherMonth && 'kx-datepicker-other-month',
            isSameDay(cellDay, settings.today) && 'kx-datepicker-today',
            mark?.className,
          ]
            .filter(Boolean)
            .join(' '),
          tooltip: mark?.tooltip,
        },
        settings,
      );
    });
    // `weekNumber` looks for the Thursday of the row, so rows that start on Sunday, February 22 or
    // Monday, February 23, 2026 both get week 9.
    const week = () =>
      makeNode(
        'td',
        { role: 'rowheader', class: 'kx-datepicker-week-col' },
        settings.writeNumber(weekNumber(firstOfRow)),
      );
    return makeRow(...(hasWeekNumbers ? [week()] : []), ...cells);
  });
  // With several months, only the grid of the focused day's own month refers to it, since the
  // other grids leave that cell empty.
  const hasFocused = monthNumber(focusedDay) === month;
  return makeTable(
    count > 1 && hasFocused ? 'kx-focus' : '',
    `${id}-${month}-label`,
    hasFocused ? cellId(focusedDay) : undefined,
    settings.isDisabled,
    makeWeekdays(settings),
    makeNode('tbody', { role: 'presentation' }, ...rows),
  );
}

function makeDayView(state: DrawnState, settings: CalendarSettings): readonly Node[] {
  const { id, firstMonth } = state;
  const { count, min, max } = settings;
  // Compares whole months, and the last displayed month for going forward. With two months from
  // March 2026 (24314) and `max` in April (24315), 24314 + 2 - 1 isn't below 24315, so the next
  // arrow is disabled.
  const paging = {
    canGoBack: !min || firstMonth > monthNumber(min),
    canGoForward: !max || firstMonth + count - 1 < monthNumber(max),
  };
  // Month numbers run on across years: the one after December 2026 (24323) is 24324, which
  // `inMonth` turns into January 2027.
  const months = Array.from({ length: count }, (_, index) => {
    const month = firstMonth + index;
    const title = makeTitle(inMonth(month, 1), `${id}-${month}-label`, settings);
    // The arrows change all displayed months, so only the last month's header has them.
    const header = makeHeader(title, index === count - 1 ? paging : undefined, settings);
    return makeNode('div', { class: 'kx-datepicker-group' }, header, makeMonth(month, state, settings));
  });
  return [makeNode('div', { class: 'kx-datepicker-months' }, ...months), ...makeFooter(settings)];
}

/**
 * Three rows of four. The number of rows is the quotient of these two, so it has to be a whole
 * number.
 */
const cellsOfView = 12;
const cellsInRow = 4;

/**
 * What differs between a month and a year cell. `makeChoices` adds the id and the handler.
 */
interface Choice extends Pick<Cell, 'text' | 'day' | 'isFocused' | 'isSelected' | 'isUnselectable'> {}

/** Creates a table of twelve months or years. */
function makeChoices(
  view: 'month' | 'year',
  paging: Paging,
  choose: (index: number) => Choice,
  state: DrawnState,
  settings: CalendarSettings,
): readonly Node[] {
  const { id, focusedDay, firstMonth } = state;
  // Links the grid to the hidden label in the title. Both must use this same id.
  const labelId = `${id}-${firstMonth}-label`;
  // Ids come from the position, not from the date: index 6 is row 1, column 2, and ends in
  // "-1-2-0-0".
  const cells = Array.from({ length: cellsOfView }, (_, index) => {
    const cellId = `${id}-${Math.floor(index / cellsInRow)}-${index % cellsInRow}-0-0`;
    return { ...choose(index), id: cellId, handler: view === 'month' ? 'selectMonth' : 'selectYear' };
  });
  const rows = Array.from({ length: cellsOfView / cellsInRow }, (_, row) =>
    makeRow(...cells.slice(row * cellsInRow, (row + 1) * cellsInRow).map((cell) => makeCell(cell, settings))),
  );
  const table = makeTable(
    `kx-datepicker-${view}view`,
    labelId,
    cells.find(({ isFocused }) => isFocused)?.id,
    settings.isDisabled,
    makeNode('tbody', { role: 'presentation' }, ...rows),
  );
  const title = makeTitle({ ...focusedDay, ...inMonth(firstMonth, 1) }, labelId, settings);
  return [makeHeader(title, paging, settings), table, ...makeFooter(settings)];
}

/**
 * Shows the months of the year that contains the first displayed month. The focus follows the
 * month alone, so the same month stays focused when another year is displayed.
 */
function makeMonthView(state: DrawnState, settings: CalendarSettings): readonly Node[] {
  const { year } = inMonth(state.firstMonth, 1);
  const { min, max, selected, names } = settings;
  const paging = { canGoBack: !min || year > min.year, canGoForward: !max || year < max.year };
  const choose = (month: number): Choice => {
    // A month stays selectable if just a part of it is within the limits. With `min` on March 15,
    // 2026, March has the same number as `min` (24314) and can be chosen, but February can't.
    const number = monthNumber({ year, month });
    return {
      text: names.shortMonths[month] ?? '',
      day: { year, month, day: 1 },
      isFocused: month === state.focusedDay.month,
      isSelected: selected !== undefined && number === monthNumber(selected),
      isUnselectable: (min && number < monthNumber(min)) || (max && number > monthNumber(max)) || false,
    };
  };
  return makeChoices('month', paging, choose, state, settings);
}

/**
 * Rounds down to a multiple of ten: 2026 gives 2020.
 */
export const decadeOf = (year: number): number => Math.floor(year / 10) * 10;

function makeYearView(state: DrawnState, settings: CalendarSettings): readonly Node[] {
  const { year: displayedYear, month } = inMonth(state.firstMonth, 1);
  // Years outside this range are still drawn, but can't be chosen.
  const [start, end] = _getYearRange(settings.yearRange, displayedYear, settings.today.year, settings);
  // The twelve cells begin with the decade and reach two years into the next one: 2020 to 2031 for
  // 2026. If the focused year isn't among them, the grid has no active descendant.
  const decade = decadeOf(displayedYear);
  const choose = (index: number): Choice => {
    const year = decade + index;
    return {
      text: settings.writeYear(year, month),
      day: { year, month, day: 1 },
      isFocused: year === state.focusedDay.year,
      isSelected: year === settings.selected?.year,
      isUnselectable: year < start || year > end,
    };
  };
  const { min, max } = settings;
  // Paging counts the ten years of the decade, not the twelve cells. In the 2020s, the next arrow
  // works if `max` is in 2030 or later.
  const paging = { canGoBack: !min || decade > min.year, canGoForward: !max || decade + 9 < max.year };
  return makeChoices('year', paging, choose, state, settings);
}

/**
 * Keyed by the values of `CalendarView`, so a new view needs an entry here for the lookup in
 * `makeView` to compile.
 */
const views = { day: makeDayView, month: makeMonthView, year: makeYearView };

export function makeView(view: CalendarView, state: DrawnState, settings: CalendarSettings): readonly Node[] {
  return views[view](state, settings);
}
