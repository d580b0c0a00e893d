import type { ConverterLike } from '../converter/converter.ts';
import { toWallTime } from '../dates/wallTime.ts';

/** Converts an ISO text to the time zone in the options of a field's converter. */
export function toShownTime(text: string, converter: ConverterLike | null): string {
  const { timeZone }: { timeZone?: string } = converter?.resolvedOptions?.() ?? {};
  return toWallTime(text, timeZone);
}
