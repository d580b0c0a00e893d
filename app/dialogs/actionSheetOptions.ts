/** Members of a choice that the sheet uses. Callbacks receive the original object, including its other members. */
export interface SheetChoice {
  readonly label: string;
  readonly icon?: string | undefined;
  /** Replaces the default look, for example by "action-sheet-btn" or "action-sheet-cancel". */
  readonly valueClasses?: string | undefined;
  /** Shows the choice in red. */
  readonly isDangerous?: boolean | undefined;
}

/** Receives the chosen item and the event, or only null when the user closes the sheet without a choice. */
export type SheetCallback<Choice extends SheetChoice = SheetChoice> = (choice: Choice | null, event?: Event) => void;

/** Options for showing a record above the choices. */
export interface SheetOptions {
  readonly displayCard?: boolean | undefined;
  readonly cardItem?: object | undefined;
}
