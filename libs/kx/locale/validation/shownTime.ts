import type { ConverterLike } from '../converter/converter.ts';
import { toWallTime } from '../dates/wallTime.ts';

/** Converts an ISO text to the time zone of its field, which is an option of the converter. */
export function toShownTime(text: string, converter: ConverterLike | null): string {
  const { timeZone }: { timeZone?: string } = converter?.resolvedOptions?.() ?? {};
  return toWallTime(text, timeZone);
}
