const winter = new Date(Date.UTC(2025, 0));
const summer = new Date(Date.UTC(2025, 6));

let cachedZone: { readonly offsets: number; readonly id: string } | undefined;

/**
 * Returns the id of the device's time zone. It can change while the app is open, because phones travel. Asks `Intl`
 * again only if the device's offsets from UTC have changed, because asking takes longer than formatting a date.
 */
export function deviceTimeZone(): string {
  const offsets = winter.getTimezoneOffset() * 10_000 + summer.getTimezoneOffset();
  if (cachedZone?.offsets !== offsets)
    cachedZone = { offsets, id: new Intl.DateTimeFormat().resolvedOptions().timeZone };
  return cachedZone.id;
}
