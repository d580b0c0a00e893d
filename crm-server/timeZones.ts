import type { Json } from './route.ts';

/** Returns the name of a time zone. Undefined if there is no such zone. */
export function toTimeZone(name: Json | undefined): string | undefined {
  if (typeof name !== 'string') return undefined;
  try {
    return new Intl.DateTimeFormat('en', { timeZone: name }).resolvedOptions().timeZone;
  } catch {
    return undefined;
  }
}
