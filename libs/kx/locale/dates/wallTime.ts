import { getISOStrFormatInfo } from '../iso/isoText.ts';
import { NativeDateTimeConverter } from './nativeDateTimeConverter.ts';

/** What a value says by the clock of a field's time zone, as ISO text without a zone. Throws for what is no ISO text. */
export function toWallTime(value: string, timeZone: string | undefined): string {
  const { timeZone: ownZone } = getISOStrFormatInfo(value);
  if (!ownZone) return value;
  return new NativeDateTimeConverter({ isoStrFormat: 'local', ...(timeZone && { timeZone }) }).parse(value);
}
