/*
 * Changes the browser's time zone through the DevTools protocol while converters exist, and checks
 * which results follow the device. The converters are created once, before the first change, so
 * one that kept the device's zone from its creation would fail. Results for each zone are
 * collected in a fixed order and compared together at the end.
 */
import type {} from '@vitest/browser-playwright';
import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { CrvDateTimeConverter, IntlDateTimeConverter } from '../../../ids/kxconverter-datetime.ts';

const travelTo = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
afterEach(() => travelTo(''));

const short = { dateStyle: 'short', timeStyle: 'short' } as const;
const plain = (text: string) => text.replace(/\s/g, ' ');

test('when the device changes its time zone, moments change their text, but dates do not', async () => {
  const moment = new IntlDateTimeConverter(short);
  const date = new IntlDateTimeConverter({ dateStyle: 'short' });
  const inNewYork = new IntlDateTimeConverter({ ...short, timeZone: 'America/New_York' });
  const shown: Record<string, readonly string[]> = {};
  // The first two zones are 25 hours apart, so one moment has different dates in them. In
  // Santiago, the clocks skip midnight on September 8, 2024, so that date has no 00:00 there.
  for (const zone of ['Pacific/Kiritimati', 'Pacific/Pago_Pago', 'America/Santiago']) {
    await travelTo(zone);
    // `setDate` counts in the emulated zone and carries over at the end of a month.
    const tomorrow = new Date();
    tomorrow.setDate(tomorrow.getDate() + 1);
    shown[zone] = [
      plain(moment.format('2024-09-08T00:30:00Z')),
      plain(moment.parse('9/8/24, 4:30 AM') ?? ''),
      date.format('2024-09-08'),
      date.parse('9/8/24') ?? '',
      plain(inNewYork.format('2024-09-08T00:30:00Z')),
      inNewYork.parse('9/7/24, 8:30 PM') ?? '',
      CrvDateTimeConverter.getInstance().formatRelative(tomorrow.getTime(), { dateField: 'day' }) ?? '',
    ];
  }
  // These five results mustn't depend on the device: plain dates, a converter with its own zone,
  // and the word for the next day.
  const same = ['9/8/24', '2024-09-08', '9/7/24, 8:30 PM', '2024-09-07T20:30:00-04:00', 'tomorrow'];
  expect(shown).toEqual({
    'Pacific/Kiritimati': ['9/8/24, 2:30 PM', '2024-09-08T04:30:00+14:00', ...same],
    'Pacific/Pago_Pago': ['9/7/24, 1:30 PM', '2024-09-08T04:30:00-11:00', ...same],
    'America/Santiago': ['9/7/24, 8:30 PM', '2024-09-08T04:30:00-03:00', ...same],
  });
});
