/**
 * Describes the calendars and events on a device. Callers get a calendar from `list` and pass it
 * to `findEvents`.
 */
export interface DeviceCalendar {
  readonly id: string;
  readonly name: string;
}

export interface CalendarEvent {
  readonly id: string;
  readonly title: string;
  readonly startDate: string;
  readonly endDate: string;
  readonly location?: string;
  readonly allday?: boolean;
  readonly lastModifiedDate?: number | string;
  /** `until` is in milliseconds since 1970. */
  readonly recurrence?: { readonly freq: string; readonly until?: number };
}

/** The phone's calendars, which other apps also show. */
export interface Calendars {
  list(): Promise<readonly DeviceCalendar[]>;
  /**
   * Resolves without the new calendar, so callers that need its ID have to call `list` afterwards.
   */
  create(name: string): Promise<void>;
  findEvents(calendar: DeviceCalendar, from: Date, to: Date): Promise<readonly CalendarEvent[]>;
}
