import { RestError } from '../errors/restError.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import type { LogLevel } from './logLevel.ts';

const levelNames = ['NONE', 'ERROR', 'WARN', 'INFO', 'TRACE'];

/** Formats the local time as "12/19/2026, 2:36:17 PM" in every locale. The log export finds entries by this format. */
export function formatLogTime(time: Date): string {
  const hour = time.getHours();
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  const day = `${time.getMonth() + 1}/${time.getDate()}/${time.getFullYear()}`;
  const clock = `${hour % 12 || 12}:${twoDigits(time.getMinutes())}:${twoDigits(time.getSeconds())}`;
  return `${day}, ${clock} ${hour < 12 ? 'AM' : 'PM'}`;
}

function textOf(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

/** Formats a logged value as a line of the log. */
export function formatEntry(level: LogLevel, value: unknown, time = new Date()): string {
  return `${formatLogTime(time)} ${levelNames[level] ?? 'ERROR'} ${textOf(value)}`;
}

/** Replaces the server's error messages with their status, since they can contain names of customers. */
function withoutServerMessages(text: string, error: VKCoreError): string {
  let cleanText = text;
  for (let cause: Error | undefined = error; cause instanceof VKCoreError; cause = cause.child) {
    const answer = cause instanceof RestError ? cause.getRestResponse() : undefined;
    if (answer && cause.message)
      cleanText = cleanText.replaceAll(cause.message, `The server answered ${answer.status}`);
  }
  return cleanText;
}

/** Like `formatEntry`, but includes the stack of an error. The log export finds core errors by their name. */
export function formatFullEntry(level: LogLevel, value: unknown, time = new Date()): string {
  if (value instanceof VKCoreError) {
    const head = `VKCoreError ${value.errorCode} ${value.message}`;
    const entry = `${formatEntry(level, head, time)} STACK_TRACE: ${value.getStackTrace().trimEnd()}`;
    return withoutServerMessages(entry, value);
  }
  const line = formatEntry(level, value, time);
  return value instanceof Error && value.stack ? `${line} STACK_TRACE: ${value.stack}` : line;
}
