const winter = new Date(Date.UTC(2025, 0));
const summer = new Date(Date.UTC(2025, 6));

let known: { readonly clock: number; readonly id: string } | undefined;

/**
 * The id of the device's own zone. A phone travels while the app is open: the platform is asked again once the device's clock
 * is set differently, since to ask each time takes longer than to format a date.
 */
export function deviceTimeZone(): string {
  const clock = winter.getTimezoneOffset() * 10_000 + summer.getTimezoneOffset();
  if (known?.clock !== clock) known = { clock, id: new Intl.DateTimeFormat().resolvedOptions().timeZone };
  return known.id;
}
