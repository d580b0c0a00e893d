import { Message, type MessageRecord, type SeverityType } from '../../locale/message.ts';

/** What a message element shows. All texts come from outside and are shown as text. */
export interface MessageItem extends MessageRecord {
  /** An ISO date and time. */
  readonly timestamp?: string | null;
  /** Address of an image in the place of the severity's own icon. */
  readonly icon?: string | null;
  /** Replaces the name of the severity. */
  readonly category?: string | null;
  /** After how many milliseconds the message closes by itself. Without it, it stays. */
  readonly autoTimeout?: number | string | null;
  /** "defaults" unless given: the user can close the message. With any other text only the page can. */
  readonly closeAffordance?: string | null;
  /** "defaults" for a short beep, or the address of a sound. */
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

/** What the look knows: it makes no difference between errors. */
export function styleOf(severity: SeverityType): string {
  return severity === 'fatal' ? 'error' : severity;
}

/** In milliseconds; undefined where the message stays. */
export function closingDelayOf({ autoTimeout }: MessageItem): number | undefined {
  const delay = Number(autoTimeout ?? 0);
  return delay > 0 && Number.isFinite(delay) ? delay : undefined;
}
