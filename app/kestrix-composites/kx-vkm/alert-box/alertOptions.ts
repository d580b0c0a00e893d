interface AlertTexts {
  readonly title?: string | undefined;
  readonly message?: string | undefined;
  /** Once this is aborted there is nothing left to tell or to ask: it goes unread, or never comes. */
  readonly until?: AbortSignal | undefined;
}

export interface AlertOptions extends AlertTexts {
  /** Of the button, in place of "OK". */
  readonly label?: string | undefined;
  /** The user has read it, or closed it otherwise. */
  readonly callback?: (() => void) | undefined;
  /** Only its buttons close it. */
  readonly nonDismissable?: boolean | undefined;
}

/** One of the two answers to a question. It comes back to who asked as it is, with whatever else stands in it. */
export interface AlertChoice {
  readonly id: string;
  readonly label: string;
}

export interface ConfirmOptions<Choice extends AlertChoice = AlertChoice> extends AlertTexts {
  /** The main answer comes first. */
  readonly items: readonly [Choice, Choice];
  /** Gets null when the user did not choose. */
  readonly callback?: ((choice: Choice | null) => void) | undefined;
}
