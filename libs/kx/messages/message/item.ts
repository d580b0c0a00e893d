import { Message, type MessageRecord, type SeverityType } from '../../locale/message.ts';

/** Content of a message element. The texts are untrusted, and always shown as plain text. */
export interface MessageItem extends MessageRecord {
  /** ISO date and time. */
  readonly timestamp?: string | null;
  /** URL of an image that replaces the severity's icon. */
  readonly icon?: string | null;
  /** Replaces the name of the severity. */
  readonly category?: string | null;
  /** Milliseconds until the message closes by itself. By default, it stays open. */
  readonly autoTimeout?: number | string | null;
  /**
   * With "defaults", which is the default, the user can close the message. With any other text, only the application
   * can.
   */
  readonly closeAffordance?: string | null;
  /** "defaults" for a short beep, or the URL of a sound. */
  readonly sound?: string | null;
}

const { FATAL, ERROR, WARNING, INFO } = Message.SEVERITY_LEVEL;

export function severityOf({ severity }: MessageRecord): SeverityType {
  switch (Message.getSeverityLevel(severity)) {
    case FATAL:
      return 'fatal';
    case ERROR:
      return 'error';
    case WARNING:
      return 'warning';
    case INFO:
      return 'info';
    default:
      return 'confirmation';
  }
}

/** Returns the severity's name in CSS classes, which don't distinguish fatal errors from other errors. */
export function styleOf(severity: SeverityType): string {
  return severity === 'fatal' ? 'error' : severity;
}

/** Returns milliseconds. Undefined if the message stays open. */
export function closingDelayOf({ autoTimeout }: MessageItem): number | undefined {
  const delay = Number(autoTimeout ?? 0);
  return delay > 0 && Number.isFinite(delay) ? delay : undefined;
}
