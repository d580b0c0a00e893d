/** A time zone that the user can choose. */
export interface AvailableTimeZone {
  readonly id: string;
  /** For example "New York (America)". */
  readonly displayName: string;
}

/**
 * Returns all time zones of the device, sorted by city. Doesn't include offsets: getting them for 400 time zones would
 * block a phone for seconds.
 */
export function getAvailableTimeZonesImpl(): readonly AvailableTimeZone[] {
  const zones = ['UTC', ...Intl.supportedValuesOf('timeZone').filter((id) => id !== 'UTC')].map((id) => {
    const words = id.replaceAll('_', ' ');
    const slash = words.lastIndexOf('/');
    const city = words.slice(slash + 1);
    return { id, displayName: slash < 0 ? city : `${city} (${words.slice(0, slash)})` };
  });
  const { compare } = new Intl.Collator('en');
  return zones.sort((first, second) => compare(first.displayName, second.displayName));
}
