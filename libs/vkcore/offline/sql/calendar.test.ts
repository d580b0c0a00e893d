/*
 * Checks when a second import of the same appointment overwrites the stored one and queues it for
 * the server again. Each case stores an appointment with change time 5, marks it as accepted by
 * the server, and imports it once more with another name and change time.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, describe, expect, it } from 'vitest';
import { sampleShape } from '../../model/library.testing.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { RecordValues } from '../../util/values.ts';
import { startSample } from '../database.testing.ts';
import { CalendarSyncRecord } from '../descriptors/calendarSyncRecord.ts';

const type = sampleShape().typeDefinition;

/**
 * The device id is the same for all events, so the second import meets the row of the first.
 */
const toEvent = (data: RecordValues, deviceLastModifiedTimestamp: number | null) =>
  Object.assign(new CalendarSyncRecord(), { deviceId: 'a', data, deviceLastModifiedTimestamp });

afterEach(() => {
  Runtime.current.end();
});

describe('an appointment from the device’s calendar', () => {
  it.each<['android' | 'ios' | 'web', number | null, boolean]>([
    ['ios', 6, true],
    ['ios', 5, false],
    ['ios', null, false],
    ['android', 5, false],
    ['android', null, true],
    ['web', null, true],
  ])('on %s, with the new change time %s instead of 5, is sent again: %s', async (platform, changedAt, isSent) => {
    const manager = await startSample(new SimulatedPhone({ platform }));
    await manager.insertNativeAppointments([toEvent({ Name: 'Lunch', Place: 'Rome' }, 5)], type);
    const [first] = await manager.getAppointmentsBySyncState('upsync_state', ['pending']);
    if (!first) throw new Error('It is not there');
    await manager.updateAppointment(Object.assign(first, { objectId: 9, serverLastModifiedEtag: '1' }));

    // Leaves out the place, which must survive from the stored data even when the name is
    // replaced.
    await manager.insertNativeAppointments([toEvent({ Name: 'Dinner' }, changedAt)], type);
    const [second] = await manager.getAppointmentsBySyncState('upsync_state');
    expect(second).toMatchObject({
      calendarId: first.calendarId,
      objectId: 9,
      serverLastModifiedEtag: '1',
      upsyncState: isSent ? 'pending' : 'processed',
      data: { Name: isSent ? 'Dinner' : 'Lunch', Place: 'Rome' },
    });
    // The import leaves this state NULL, which matches neither of the default states.
    expect(await manager.getAppointmentsBySyncState('downsync_state')).toEqual([]);
  });
});
