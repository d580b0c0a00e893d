/** From most to least severe. */
export const severities = ['error', 'warning', 'confirmation', 'info', 'none'] as const;

export type Severity = (typeof severities)[number];

export interface FieldMessage {
  /** Defaults to "error". */
  readonly severity?: Severity | undefined;
  readonly detail?: string | undefined;
}

export const isSeverity = (value: unknown): value is Severity => severities.some((severity) => severity === value);

/** Returns the highest severity, or "none" for an empty list. Undefined if there is no list. */
export function mostSevere(messages: readonly FieldMessage[] | undefined): Severity | undefined {
  return (
    messages &&
    severities.find((each) => each === 'none' || messages.some(({ severity = 'error' }) => severity === each))
  );
}
