import { Logger } from '../../kernel/logger.ts';

const isToday = (timestamp: string) => new Date(timestamp).toDateString() === new Date().toDateString();

/** The time of a message as the user reads it, with the date on other days than today; empty for a text that is none. */
export async function formatTimeStamp(timestamp: string): Promise<string> {
  const { IntlDateTimeConverter } = await import('../../locale/dates/intlDateTimeConverter.ts');
  try {
    const pattern = isToday(timestamp) ? 'hh:mm a' : 'MM/dd/yy, hh:mm a';
    return new IntlDateTimeConverter({ pattern }).format(timestamp);
  } catch {
    Logger.info(`Kestrix kx-message: Invalid value for message.timestamp: ${timestamp}`);
    return '';
  }
}
