interface AlertTexts {
  readonly title?: string | undefined;
  readonly message?: string | undefined;
  /** When this signal aborts, the dialog closes. If it hasn't opened yet, it never does. */
  readonly until?: AbortSignal | undefined;
}

export interface AlertOptions extends AlertTexts {
  /** Label of the button. Default: "OK". */
  readonly label?: string | undefined;
  /** Called when the user presses the button, or closes the alert in another way. */
  readonly callback?: (() => void) | undefined;
  /** True if only the button closes the alert. */
  readonly nonDismissable?: boolean | undefined;
}

/** One of the two answers to a question. Callbacks receive the original object, including its other members. */
export interface AlertChoice {
  readonly id: string;
  readonly label: string;
}

export interface ConfirmOptions<Choice extends AlertChoice = AlertChoice> extends AlertTexts {
  /** The main answer comes first. */
  readonly items: readonly [Choice, Choice];
  /** Receives null when the user closes the dialog without an answer. */
  readonly callback?: ((choice: Choice | null) => void) | undefined;
}
