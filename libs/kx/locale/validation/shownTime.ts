import type { ConverterLike } from '../converter/converter.ts';
import { toWallTime } from '../dates/wallTime.ts';

/** An ISO text by the clock of the field that it stands in, whose converter knows the time zone. */
export function toShownTime(text: string, converter: ConverterLike | null): string {
  const { timeZone }: { timeZone?: string } = converter?.resolvedOptions?.() ?? {};
  return toWallTime(text, timeZone);
}
