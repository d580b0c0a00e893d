/*
 * Checks what the date and time field stores and reports when a value is typed, picked or set by a
 * script. The field keeps a local time such as 2026-03-05T14:30:00, while events carry the
 * matching instant. The expected instants are therefore built from local date parts, which makes
 * them hold in any time zone.
 */
import { observable } from 'kxs/kxobservable';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

const change = (value: unknown, userActionUpdate = true) => ['valueChange', { name: 'Start', value, userActionUpdate }];
const field = () => page.getByRole('textbox', { name: 'Start' });

it('reports the instant of the entered time, or midnight for a date without a time', async () => {
  const dateOnly = observable(false);
  const item = makeField('Start', '2026-02-27T09:30:00', { dateOnly });
  const events = collectEvents(await show('kx-vkm-input-date-time', { item }), 'valueChange');
  await userEvent.fill(field(), '3/5/2026, 2:30 PM');
  await userEvent.tab();
  expect(item.value.peek()).toBe('2026-03-05T14:30:00');
  // A time on its own keeps the day that is already in the field, here March 5.
  await userEvent.fill(field(), '2:45 pm');
  await userEvent.tab();
  expect(item.value.peek()).toBe('2026-03-05T14:45:00');
  dateOnly.value = true;
  await expect.element(field()).toHaveValue('March 5, 2026');
  await userEvent.fill(field(), '3/6/2026');
  await userEvent.tab();
  await userEvent.fill(field(), '');
  await userEvent.tab();
  dateOnly.value = false;
  // Turning dateOnly off brings back the input for date and time, which must be in the page before
  // the script sets the next value.
  await vi.waitUntil(() => document.querySelector('kx-input-date-time'));
  item.value.value = '2026-03-07T08:00:00.500';
  await vi.waitUntil(() => events.length > 4);
  // Months count from 0 in Date, so 2 is March. The date without a time becomes local midnight,
  // the cleared field reports null, and the script's value loses its 500 milliseconds.
  expect(events).toEqual([
    change(new Date(2026, 2, 5, 14, 30).toISOString()),
    change(new Date(2026, 2, 5, 14, 45).toISOString()),
    change(new Date(2026, 2, 6).toISOString()),
    change(null),
    change(new Date(2026, 2, 7, 8).toISOString(), false),
  ]);
});

it('reports whether the end of an appointment was typed with a day, or can also mean 12 hours earlier', async () => {
  const item = makeField('Start', '2026-02-27T16:00:00', { getStart: () => '2026-02-27T13:00:00' });
  const events = collectEvents(await show('kx-vkm-input-date-time', { item }), 'valueChange');
  // 12:00 without AM or PM is ambiguous, so its event has isHalfOpen. 17:00 can only be the
  // afternoon and gets no flag. The last text names a day, which adds hasDay.
  for (const text of ['12:00', '17:00', '2/28/2026 7 AM']) {
    await userEvent.fill(field(), text);
    await userEvent.tab();
  }
  const [[name, detail], exact, [, nextDay]] = [
    change(new Date(2026, 1, 27, 12).toISOString()),
    change(new Date(2026, 1, 27, 17).toISOString()),
    change(new Date(2026, 1, 28, 7).toISOString()),
  ];
  expect(events).toEqual([
    [name, { ...Object(detail), isHalfOpen: true }],
    exact,
    [name, { ...Object(nextDay), hasDay: true }],
  ]);
});

it('applies what was picked in the calendar when the user goes on elsewhere, unless they cancel', async () => {
  const item = makeField('Start', '2026-02-27T09:30:00');
  const element = await show('kx-vkm-input-date-time', { item });
  const events = collectEvents(element, 'valueChange');
  const outside = document.createElement('button');
  element.after(outside);
  const pressIcon = () => userEvent.click(document.querySelector('.kx-inputdatetime-calendar-clock-icon') ?? element);
  const pick = async (day: string) => {
    await pressIcon();
    const cells = [...document.querySelectorAll('.kx-picker-popup td[data-handler=selectDay]')];
    await userEvent.click(cells.find(({ textContent }) => textContent?.trim() === day) ?? document.body);
  };
  // The user can go on with a press on the page, a change of focus without a press, a click
  // without a press, or the field's own icon, which must close the picker and not open it again.
  const leave = [
    () => userEvent.click(document.body, { position: { x: 5, y: 5 } }),
    () => outside.focus(),
    () => outside.click(),
    pressIcon,
  ];
  for (const cancel of [
    () => page.getByRole('button', { name: 'Cancel' }).click(),
    () => userEvent.keyboard('{Escape}'),
  ]) {
    // Day 12 must not appear in any event, because both ways of cancelling discard it.
    await pick('12');
    await cancel();
  }
  expect(events).toEqual([]);
  // Moving a field in the page disconnects it for a moment.
  outside.after(element);
  // The rounds pick the days 13 to 16, so each one changes the value, while the time stays at
  // 09:30. They also prove that the listeners on the window are back after the move.
  for (const [index, leavePicker] of leave.entries()) {
    await pick(String(13 + index));
    await leavePicker();
    await expect.poll(() => item.value.peek()).toBe(`2026-02-${13 + index}T09:30:00`);
    expect(document.querySelector('.kx-picker-popup')?.checkVisibility(), 'the picker is open').toBe(false);
  }
  expect(events).toEqual(leave.map((_, index) => change(new Date(2026, 1, 13 + index, 9, 30).toISOString())));
  outside.remove();
});
