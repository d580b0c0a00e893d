/** From the most severe one on. */
export const severities = ['error', 'warning', 'confirmation', 'info', 'none'] as const;

export type Severity = (typeof severities)[number];

/** What a field has to tell. */
export interface FieldMessage {
  /** Absent for an error. */
  readonly severity?: Severity | undefined;
  readonly detail?: string | undefined;
}

export const isSeverity = (value: unknown): value is Severity => severities.some((severity) => severity === value);

/** Undefined where nobody speaks of messages at all. */
export function mostSevere(messages: readonly FieldMessage[] | undefined): Severity | undefined {
  return (
    messages &&
    severities.find((each) => each === 'none' || messages.some(({ severity = 'error' }) => severity === each))
  );
}
