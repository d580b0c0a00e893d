/** A time zone for the user to choose. */
export interface AvailableTimeZone {
  readonly id: string;
  /** "New York (America)". */
  readonly displayName: string;
}

/**
 * Every zone that the device knows, by the names of their cities. Offsets are left out: to ask for those of 400 zones would
 * hold a phone up for seconds.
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
