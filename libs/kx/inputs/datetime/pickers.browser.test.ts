/*
 * Drives the date and time fields in a real browser with clicks and keys, then compares the stored
 * value, the displayed text and the recorded valueChanged events. The helpers below share one page
 * and one event list: show renders a field and empties the list, while press and pressKeys wait
 * for the page to settle before the test looks at the result. Popup fields come first, followed by
 * locales, inline pickers, time wheels and a change of locale. Render mode, native picker and
 * locale are global settings, so the tests that change them also put them back.
 */
import axe from 'axe-core';
import { createWidget } from 'kxs/kxcomponentcore';
import { Config } from 'kxs/kxconfig';
import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { InputDateTime, InputTime, setNativeDateTimePicker } from 'kxs/kxdatetimepicker';
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();
const events: string[] = [];

/**
 * Renders a field and records its changes as the new value plus the type of the event that caused
 * it, such as "2026-03-12T09:30:15 click". Without an original event, the second word is
 * "undefined".
 */
const show: typeof page.show = async (markup, properties) => {
  const element = await page.show(markup, properties);
  element.addEventListener('valueChanged', (event) => {
    if (event instanceof CustomEvent) events.push(`${event.detail.value} ${event.detail.originalEvent?.type}`);
  });
  // The list is shared by all tests and is emptied in place, so that changes recorded by an
  // earlier test don't count for this one.
  events.length = 0;
  return element;
};

const press = async (selector: string) => {
  await userEvent.click(page.find(selector));
  await page.settle();
};
/**
 * The selector holds only the day of the month. A test that wants a day of a neighbouring month
 * must add data-month to its own selector.
 */
const dayCell = (day: number) => `td[data-date="${day}"] > a`;
/**
 * The field keeps its popup after closing it, so the existence of the element proves nothing and
 * the hidden attribute decides. Inline and native pickers have no such popup and count as closed
 * here.
 */
const isOpen = () => document.querySelector('.kx-picker-popup:not([hidden])') !== null;
const pressKeys = async (text: string) => {
  await userEvent.keyboard(text);
  await page.settle();
};
const title = () => page.find('.kx-datepicker-title > .kx-helper-hidden-accessible').textContent;

// The mocked render mode and the registered native picker would otherwise stay in force for the
// tests that follow.
afterEach(() => {
  vi.restoreAllMocks();
  setNativeDateTimePicker(undefined);
});

describe.each(['phone', 'others'] as const)('with the device render mode "%s"', (device) => {
  beforeEach(() => {
    vi.spyOn(Config, 'getDeviceRenderMode').mockReturnValue(device);
  });

  it('picks a day, and keeps the format of the value', async () => {
    const element = await show(
      '<kx-input-date label-hint="Close" date-picker.show-on="image" value="2026-03-10T09:30:15"></kx-input-date>',
    );
    // The popup is created on first opening, so a field that was only rendered must not have one.
    expect(document.querySelector('.kx-picker-popup')).toBeNull();
    await press('.kx-inputdatetime-calendar-icon');
    expect([isOpen(), title()]).toEqual([true, 'March 2026']);
    await pressKeys('{Escape}');
    // Enter on the focused icon goes through the icon's own keydown listener, which turns it into
    // a click.
    page.find('.kx-inputdatetime-calendar-icon').focus();
    await pressKeys('{Enter}');
    expect(isOpen()).toBe(true);
    const { violations } = await axe.run(page.find('.kx-picker-popup'));
    expect(violations.filter(({ impact }) => impact === 'serious' || impact === 'critical')).toEqual([]);
    await press(dayCell(12));
    // Only the day changes: the time 09:30:15 comes from the previous value, although neither the
    // calendar nor the text shows it.
    expect([isOpen(), element.value, element.rawValue]).toEqual([false, '2026-03-12T09:30:15', '03/12/2026']);
    expect(events).toEqual(['2026-03-12T09:30:15 click']);
    // Closing hides the element that had the focus. If the focus weren't moved elsewhere, it would
    // fall back to the body and keyboard users would lose their place.
    expect(document.activeElement).not.toBe(document.body);
  });

  it('closes when its field is hidden', async () => {
    await show('<kx-input-date label-hint="Close" date-picker.show-on="image"></kx-input-date>');
    await press('.kx-inputdatetime-calendar-icon');
    expect(isOpen()).toBe(true);
    page.host.hidden = true;
    // Nothing tells the test when the field has noticed that it is hidden, so it polls instead of
    // checking once.
    await expect.poll(isOpen).toBe(false);
    page.host.hidden = false;
  });

  it('applies date and time together, or neither', async () => {
    const element = await show(
      '<kx-input-date-time label-hint="Start" date-picker.show-on="image" value="2026-03-10T09:30:15"></kx-input-date-time>',
    );
    // Chooses the 12th, switches to the time and moves the hour from 09 to 10, but confirms
    // nothing. The picker must be closed beforehand, because a press on the icon of an open picker
    // closes it.
    const pick = async () => {
      await press('.kx-inputdatetime-calendar-clock-icon');
      await press(dayCell(12));
      await press('[data-handler=switchMe]');
      await pressKeys('{ArrowDown}');
    };
    await pick();
    await pressKeys('{Escape}');
    expect([isOpen(), element.value, events]).toEqual([false, '2026-03-10T09:30:15', []]);
    await press('.kx-inputdatetime-calendar-clock-icon');
    // The calendar is back on the 10th, so Escape has discarded the 12th instead of keeping it for
    // the next opening.
    expect(page.find('.kx-datepicker-days-cell-over').textContent).toBe('10');
    await press('[data-handler=switchDone]');
    // Confirming without a choice raises no event and keeps the 15 seconds. After a real choice,
    // the seconds become 00.
    expect([isOpen(), element.value, events]).toEqual([false, '2026-03-10T09:30:15', []]);
    await pick();
    await press('[data-handler=switchDone]');
    expect([element.value, events]).toEqual(['2026-03-12T10:30:00', ['2026-03-12T10:30:00 click']]);
    await press('.kx-inputdatetime-calendar-clock-icon');
    await press('[data-handler=switchMe]');
    await pressKeys('{ArrowRight}{ArrowUp}');
    await press('[data-handler=switchDone]');
    // One step of the minute wheel is five minutes, so ArrowUp leads from 30 to 25.
    expect(element.value).toBe('2026-03-12T10:25:00');
    await press('.kx-inputdatetime-calendar-clock-icon');
    await press('.kx-datepicker-current');
    await press('[data-handler=switchDone]');
    // Swedish dates are written as year-month-day, which gives the ISO form of today in local
    // time. toISOString would give the UTC day, which can be a different one.
    expect(element.value).toBe(`${new Intl.DateTimeFormat('sv').format()}T10:25:00`);
  });
});

describe('a date field', () => {
  it('leaves the open month in place when the application changes the value', async () => {
    const element = await show('<kx-input-date value="2027-01-15" date-picker.show-on="image"></kx-input-date>');
    await press('.kx-inputdatetime-calendar-icon');
    await press('.kx-datepicker-next-icon');
    element.value = '2027-01-20';
    // The new value is in January, but the user has already moved on to February. A jump back
    // would make the next press pick 17 January.
    expect(title()).toBe('February 2027');
    await press(dayCell(17));
    expect(element.value).toBe('2027-02-17');
  });

  // 23:30 UTC on 10 March is 08:30 on 11 March in Tokyo, so the text and the selected day show the
  // 11th. Leaving the field unedited must not commit that text, because it would lose the time.
  it('does not change a value that is more precise than the displayed text', async () => {
    const element = await show('<kx-input-date value="2026-03-10T23:30:00Z"></kx-input-date>', {
      converter: new IntlDateTimeConverter({ dateStyle: 'short', timeZone: 'Asia/Tokyo' }),
    });
    expect(element.rawValue).toBe('3/11/26');
    await userEvent.click(page.find('.kx-text-field-input'));
    expect(page.find('.kx-selected').textContent).toBe('11');
    await userEvent.tab();
    await element.validate();
    expect([element.value, events]).toEqual(['2026-03-10T23:30:00Z', []]);
  });

  it('keeps the time of the value when a day is typed', async () => {
    const element = await show('<kx-input-date value="2026-03-10T09:30:15" max="2026-03-12"></kx-input-date>');
    await userEvent.fill(page.find('.kx-text-field-input'), '03/12/2026');
    await userEvent.tab();
    // The typed text has no time, so 09:30:15 is taken from the old value. The result is still
    // valid, because a limit without a time includes its whole day.
    expect([element.value, element.valid]).toEqual(['2026-03-12T09:30:15', 'valid']);
  });

  it('enforces its limits in the calendar and for typed dates', async () => {
    const yesterday = new Date(Date.now() - 86_400_000);
    const max = new Intl.DateTimeFormat('sv').format(yesterday);
    const element = await show('<kx-input-date date-picker.show-on="image"></kx-input-date>', { max });
    await press('.kx-inputdatetime-calendar-icon');
    expect(document.querySelector('.kx-datepicker-current')).toBeNull();
    expect(page.find('.kx-datepicker-next-icon').ariaDisabled).toBe('true');
    const days = [...document.querySelectorAll('td[data-handler=selectDay]:not(.kx-datepicker-other-month)')];
    // The calendar must show the month of the limit, in which the days from the 1st up to
    // yesterday can be selected. If yesterday was the 17th, that makes 17 cells.
    expect(days.length).toBe(yesterday.getDate());
    await pressKeys('{Escape}');
    await userEvent.fill(page.find('.kx-text-field-input'), '01/01/2199');
    await userEvent.tab();
    expect([element.value, element.valid]).toEqual([null, 'invalidShown']);
    expect(page.host.textContent).toContain('or earlier');
  });

  it('can be used with the keyboard alone, and commits typed text before the calendar opens', async () => {
    const element = await show('<kx-input-date date-picker.show-on="image"></kx-input-date>');
    await userEvent.type(page.find('.kx-text-field-input'), '01/31/2026{ArrowDown}');
    await page.settle();
    expect([element.value, isOpen(), title()]).toEqual(['2026-01-31', true, 'January 2026']);
    // PageDown goes from 31 January to 28 February, the last day of the shorter month, and
    // ArrowRight continues to 1 March.
    await pressKeys('{PageDown}{ArrowRight}{Enter}');
    expect([element.value, isOpen()]).toEqual(['2026-03-01', false]);
    await userEvent.fill(page.find('.kx-text-field-input'), 'soon');
    await pressKeys('{ArrowDown}');
    // Text that can't be parsed leaves the last valid value in place, and the calendar stays
    // closed.
    expect([element.value, element.valid, isOpen()]).toEqual(['2026-03-01', 'invalidShown', false]);
  });

  it('offers today, and the days around the month', async () => {
    const element = await show('<kx-input-date date-picker.show-on="image" value="2026-03-10"></kx-input-date>');
    await press('.kx-inputdatetime-calendar-icon');
    // data-month counts from zero, so 3 means April. The cell belongs to the days after the end of
    // March.
    await press('[data-month="3"][data-date="2"] > a');
    expect([element.value, isOpen()]).toEqual(['2026-04-02', false]);
    await press('.kx-inputdatetime-calendar-icon');
    await press('.kx-datepicker-current');
    expect([element.value, isOpen()]).toEqual([new Intl.DateTimeFormat('sv').format(), false]);
  });

  it('switches to the months and years, and back', async () => {
    await show('<kx-input-date date-picker.show-on="image" value="2024-02-29"></kx-input-date>');
    await press('.kx-inputdatetime-calendar-icon');
    await press('.kx-datepicker-year');
    expect([...document.querySelectorAll('[data-handler=selectYear]')].map((cell) => cell.textContent).join(' ')).toBe(
      '2020 2021 2022 2023 2024 2025 2026 2027 2028 2029 2030 2031',
    );
    await press('[data-year="2025"] > a');
    // 2025 has no 29 February, so the highlighted day moves back to the 28th instead of spilling
    // over into March.
    expect([title(), page.find('.kx-datepicker-days-cell-over').textContent]).toEqual(['February 2025', '28']);
    await press('.kx-datepicker-month');
    await press('[data-month="11"] > a');
    expect(title()).toBe('December 2025');
  });

  it('has no picker while it is read-only', async () => {
    const element = await show('<kx-input-date value="2026-03-10" readonly></kx-input-date>');
    element.show();
    // A call of show has no effect on a field that can't be edited, and the icon isn't in the page
    // either.
    expect([isOpen(), document.querySelector('.kx-inputdatetime-calendar-icon')]).toEqual([false, null]);
    element.readonly = false;
    element.show();
    await page.settle();
    expect(isOpen()).toBe(true);
    element.readonly = true;
    await page.settle();
    expect(isOpen()).toBe(false);
  });

  it('opens its picker on focus only if the user set the focus', async () => {
    const element = await show('<kx-input-date value="2026-03-10"></kx-input-date>');
    element.focus();
    await page.settle();
    expect([document.activeElement, isOpen()]).toEqual([page.find('.kx-text-field-input'), false]);
    // The input already has the focus, so this press causes no focus event. The click listener has
    // to open the picker.
    await press('.kx-text-field-input');
    expect(isOpen()).toBe(true);
  });

  // Both properties describe the same closed day. The keys of dayMetaData count months from one,
  // so 12 is December, unlike data-month in the calendar cells.
  it.each([
    { dayMetaData: { 2026: { 12: { 24: { disabled: true, tooltip: 'Closed' } } } } },
    { dayFormatter: ({ date }: { date: number }) => (date === 24 ? { disabled: true, tooltip: 'Closed' } : null) },
  ])('marks days as defined by %o', async (properties) => {
    const element = await show(
      '<kx-input-date date-picker.show-on="image" value="2026-12-23"></kx-input-date>',
      properties,
    );
    await press('.kx-inputdatetime-calendar-icon');
    expect(page.find('td[title=Closed]').ariaDisabled).toBe('true');
    await pressKeys('{Escape}');
    await userEvent.fill(page.find('.kx-text-field-input'), '12/24/2026');
    await userEvent.tab();
    // Disabling a day applies to typing too: 24 December is rejected and the value stays at the
    // 23rd.
    expect([element.value, element.valid]).toEqual(['2026-12-23', 'invalidShown']);
  });

  it("uses the phone's own picker if there is one", async () => {
    const requests: unknown[] = [];
    setNativeDateTimePicker((request, onPicked) => {
      requests.push([request.mode, request.date.getDate()]);
      onPicked(new Date(2026, 2, 15));
    });
    const element = await show('<kx-input-date value="2026-03-10" render-mode="native"></kx-input-date>');
    element.show();
    await vi.waitUntil(() => element.value === '2026-03-15');
    expect([requests, isOpen()]).toEqual([[['date', 10]], false]);
  });
});

// Thai years follow the Buddhist calendar, 543 ahead, so 2026 becomes 2569. Egyptian Arabic has
// its own digits and starts the week on Saturday, German on Monday.
describe.each([
  ['th', 'มีนาคม 2569', 'Sun', 'วันนี้'],
  ['ar-EG', 'مارس ٢٠٢٦', 'Sat', 'اليوم'],
  ['de', 'März 2026', 'Mon', 'Heute'],
])('with the locale %s', (locale, month, firstDay, today) => {
  // The locale is ready only when the callback runs, so a field must not be rendered before this
  // promise resolves.
  const setLocale = (name: string) => new Promise<void>((resolve) => Config.setLocale(name, resolve));
  let previousLocale: string;
  beforeEach(async () => {
    previousLocale = Config.getLocale();
    await setLocale(locale);
  });
  afterEach(() => setLocale(previousLocale));

  it('formats the years and days in the calendar like the text of the field, and stores ISO dates', async () => {
    const element = await show('<kx-input-date date-picker.show-on="image" value="2026-03-10"></kx-input-date>');
    await press('.kx-inputdatetime-calendar-icon');
    expect([title(), page.find('.kx-datepicker-current').textContent]).toEqual([month, today]);
    const { firstDayOfWeek = 0 } = element;
    expect(['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'][firstDayOfWeek ?? 0]).toBe(firstDay);
    // data-date keeps plain digits in each of these locales, so the same selector works even where
    // the visible day is written differently.
    await press(dayCell(12));
    expect(element.value).toBe('2026-03-12');
  });
});

it('a picker is shown inline if its element is not an input', async () => {
  page.host.innerHTML = '<div></div>';
  const container = page.find('main > div');
  const limits = { min: '2026-03-02', max: '2026-04-28' };
  const picker = createWidget(InputDateTime, container, { value: '2026-03-10T09:30:00', ...limits });
  // Hints that appear on focus must not move the day away from the pointer.
  await press(dayCell(12));
  // An inline date and time picker has no confirm step here: a pressed day reaches the value at
  // once and keeps 09:30.
  expect([picker.option('value'), page.find('.kx-selected').textContent]).toEqual(['2026-03-12T09:30:00', '12']);
  page.find('.kx-timepicker-hour').focus();
  await pressKeys('{ArrowDown}');
  expect(picker.option('value')).toBe('2026-03-12T10:30:00');
  // An inline picker has no text field.
  expect(page.host.textContent).not.toContain('Enter a value');
  picker.option('value', '2026-04-01T14:40:00');
  // An inline calendar follows a value set by the application, whereas an open popup stays on the
  // month the user chose.
  expect(title()).toBe('April 2026');
  // The second key is pressed before the wheel has stopped.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  // Two steps from 14:40 give 16:40. If the second key started from the old hour, the result would
  // be 15:40. The focus is still on the hour wheel.
  expect(picker.option('value')).toBe('2026-04-01T16:40:00');
  picker.option('readOnly', true);
  await pressKeys('{ArrowDown}');
  expect(picker.option('value')).toBe('2026-04-01T16:40:00');
  picker.destroy();
  // Destroying the widget must also take back the class and the role that it put on the container.
  expect(page.host.innerHTML).toBe('<div></div>');
});

it('an inline time picker applies the time of its wheels only when the user confirms it', async () => {
  page.host.innerHTML = '<div></div>';
  const picker = createWidget(InputTime, page.find('main > div'), { value: 'T09:30:00' });
  // Focuses the hour wheel first, because the button pressed by the previous call may have taken
  // the focus.
  const turnHour = async (buttonSelector: string) => {
    page.find('.kx-timepicker-hour').focus();
    await pressKeys('{ArrowDown}');
    await press(buttonSelector);
    return [picker.option('value'), page.find('.kx-timepicker-hour').ariaValueText];
  };
  // Cancel turns the wheel back to 09 as well, so the next call starts there and reaches 10.
  expect(await turnHour('.kx-timepicker-cancel-button')).toEqual(['T09:30:00', '09']);
  expect(await turnHour('.kx-timepicker-ok-button')).toEqual(['T10:30:00', '10']);
  picker.destroy();
});

it('picks a time with wheels', async () => {
  const element = await show('<kx-input-time time-picker.show-on="image" value="T09:30:00"></kx-input-time>');
  const open = () => press('.kx-inputdatetime-time-icon');
  await open();
  await pressKeys('{ArrowDown}');
  await press('.kx-timepicker-cancel-button');
  expect([isOpen(), element.value]).toEqual([false, 'T09:30:00']);
  await open();
  await pressKeys('{ArrowDown}{ArrowRight}{ArrowRight}{ArrowDown}');
  // The wheels keep the user's choice when the application changes the value.
  element.value = 'T08:15:00';
  await press('.kx-timepicker-ok-button');
  // The keys move the hour to 10 and, two wheels further right, AM to PM, which is stored as
  // 22:30.
  expect([isOpen(), element.value, element.rawValue]).toEqual([false, 'T22:30:00', '10:30 PM']);
  await open();
  // The wheel is still rolling when the value changes, and when the user confirms the time.
  page.find('.kx-timepicker-minute').scrollTop = 0;
  // Browsers fire scroll events only with the next frame, so the test sends one itself to have the
  // wheel rolling right now.
  page.find('.kx-timepicker-minute').dispatchEvent(new Event('scroll'));
  element.value = 'T08:15:00';
  await press('.kx-timepicker-ok-button');
  // The top row of the minute wheel is 00. The hour 22 comes from the open wheels, not from the
  // 08:15 set meanwhile.
  expect(element.value).toBe('T22:00:00');
});

it('a date field formats its value for the new locale, and parses the next edit accordingly', async () => {
  const switchTo = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));
  const element = await show('<kx-input-date value="2026-03-10"></kx-input-date>');
  await switchTo('en-GB');
  try {
    await page.settle();
    expect(element.rawValue).toBe('10/03/2026');
    await userEvent.fill(page.find('input'), '11/03/2026');
    await userEvent.tab();
    // In British order, 11/03/2026 is 11 March. A converter still using the previous locale would
    // read 3 November.
    expect(element.value).toBe('2026-03-11');
  } finally {
    // Runs even if an expectation fails, because the locale is global and would affect later
    // tests.
    await switchTo('en');
  }
});
