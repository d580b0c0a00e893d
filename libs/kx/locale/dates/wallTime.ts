import { getISOStrFormatInfo } from '../iso/isoText.ts';
import { NativeDateTimeConverter } from './nativeDateTimeConverter.ts';

/**
 * Converts an ISO text to the wall time of a field's time zone, as ISO text without a time zone. Throws if the text
 * isn't ISO.
 */
export function toWallTime(value: string, timeZone: string | undefined): string {
  const { timeZone: ownZone } = getISOStrFormatInfo(value);
  if (!ownZone) return value;
  return new NativeDateTimeConverter({ isoStrFormat: 'local', ...(timeZone && { timeZone }) }).parse(value);
}
