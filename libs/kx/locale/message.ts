export type SeverityType = 'confirmation' | 'info' | 'warning' | 'error' | 'fatal';

/** From the lowest to the highest level, so that levels can be compared. */
const SEVERITY_LEVEL = { CONFIRMATION: 1, INFO: 2, WARNING: 3, ERROR: 4, FATAL: 5 } as const;

export type SeverityLevel = (typeof SEVERITY_LEVEL)[keyof typeof SEVERITY_LEVEL];

const levels = new Map<unknown, SeverityLevel>(
  Object.entries(SEVERITY_LEVEL).flatMap(([name, level]) => [
    [name.toLowerCase(), level],
    [level, level],
  ]),
);

/** A message in the form that applications can pass. */
export interface MessageRecord {
  readonly summary?: string;
  readonly detail?: string;
  readonly severity?: SeverityLevel | SeverityType;
}

export class Message implements MessageRecord {
  static readonly SEVERITY_LEVEL = SEVERITY_LEVEL;

  readonly summary: string;
  readonly detail: string;
  readonly severity: SeverityLevel | SeverityType;

  constructor(summary: string, detail = '', severity: SeverityLevel | SeverityType = SEVERITY_LEVEL.ERROR) {
    this.summary = summary;
    this.detail = detail;
    this.severity = severity;
  }

  /**
   * A missing or unknown severity counts as an error, so that no failure is ignored because of a mistake in its
   * message.
   */
  static getSeverityLevel(severity: unknown): SeverityLevel {
    return levels.get(severity) ?? SEVERITY_LEVEL.ERROR;
  }

  /** Returns 0 if there are no messages, which is below every level. */
  static getMaxSeverity(messages: readonly MessageRecord[]): number {
    return Math.max(0, ...messages.map(({ severity }) => Message.getSeverityLevel(severity)));
  }

  static isValid(messages: readonly MessageRecord[]): boolean {
    return Message.getMaxSeverity(messages) < SEVERITY_LEVEL.ERROR;
  }
}

const DISPLAY = { SHOWN: 'shown', HIDDEN: 'hidden' } as const;

export type MessageDisplay = (typeof DISPLAY)[keyof typeof DISPLAY];

/** A message that a form control created itself. It can be hidden until the user has left the field. */
export class ComponentMessage extends Message {
  static readonly DISPLAY = DISPLAY;

  /** Kind of validation that created the message, or 0. */
  readonly context: number;
  readonly display: MessageDisplay;

  constructor(
    summary: string,
    detail?: string,
    severity?: SeverityLevel | SeverityType,
    options: { readonly context?: number; readonly display?: MessageDisplay } = {},
  ) {
    super(summary, detail, severity);
    this.context = options.context ?? 0;
    this.display = options.display ?? DISPLAY.SHOWN;
  }

  canDisplay(): boolean {
    return this.display === DISPLAY.SHOWN;
  }
}
