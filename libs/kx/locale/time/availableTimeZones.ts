/** A time zone for the user to choose. */
export interface AvailableTimeZone {
  readonly id: string;
  /** A city, with the offset that its clocks have now: "New York (GMT-05:00)". */
  readonly displayName: string;
}

function offsetOf(timeZone: string): string {
  const format = new Intl.DateTimeFormat('en', { timeZone, timeZoneName: 'longOffset' });
  return format.formatToParts().find(({ type }) => type === 'timeZoneName')?.value ?? '';
}

/** Every zone that the device knows, from west to east. */
export function getAvailableTimeZonesImpl(): readonly AvailableTimeZone[] {
  const zones = ['UTC', ...Intl.supportedValuesOf('timeZone').filter((id) => id !== 'UTC')].map((id) => {
    const offset = offsetOf(id);
    const city = id.slice(id.lastIndexOf('/') + 1).replaceAll('_', ' ');
    const [hours = 0, minutes = 0] = offset.slice('GMT'.length).split(':').map(Number);
    const east = hours * 60 + (offset.includes('-') ? -minutes : minutes);
    return { id, displayName: `${city} (${offset})`, east };
  });
  return zones
    .sort((first, second) => first.east - second.east || first.displayName.localeCompare(second.displayName))
    .map(({ id, displayName }) => ({ id, displayName }));
}
