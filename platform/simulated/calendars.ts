/*
 * Answers calendar queries from a map of event lists, in which the calendar's name is the key.
 */
import type { CalendarEvent, Calendars, DeviceCalendar } from '../calendars.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** The phone's calendar events, by the name of their calendar. */
export class CalendarsStorage {
  readonly events = new Map<string, readonly CalendarEvent[]>();
}

export class SimulatedCalendars implements Calendars {
  constructor(
    private readonly storage: CalendarsStorage,
    private readonly run: Run,
  ) {}

  list(): Promise<readonly DeviceCalendar[]> {
    // The id is derived from the name, so "Work" becomes "id of Work". Lookups use only the name.
    return perform(this.run, () => [...this.storage.events.keys()].map((name) => ({ id: `id of ${name}`, name })));
  }

  create(name: string): Promise<void> {
    return perform(this.run, () => void this.storage.events.set(name, []));
  }

  findEvents({ name }: DeviceCalendar, from: Date, to: Date): Promise<readonly CalendarEvent[]> {
    // Finds overlaps, not just events inside the range: one from 9 to 11 matches a range from 10
    // to 12. Events that only touch a limit count, too.
    const isWithin = ({ startDate, endDate }: CalendarEvent) => new Date(endDate) >= from && new Date(startDate) <= to;
    return perform(this.run, () => (this.storage.events.get(name) ?? []).filter(isWithin));
  }
}
