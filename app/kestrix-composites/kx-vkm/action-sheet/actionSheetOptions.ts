/** What the sheet reads of a choice. It comes back to who asked as it is, with whatever else stands in it. */
export interface SheetChoice {
  readonly label: string;
  readonly icon?: string | undefined;
  /** Another look than that of the other choices, such as "action-sheet-btn" or "action-sheet-cancel". */
  readonly valueClasses?: string | undefined;
}

/** Gets what the user picked and the event; null alone when the user did not choose. */
export type SheetCallback<Choice extends SheetChoice = SheetChoice> = (choice: Choice | null, event?: Event) => void;

/** A record to show above the choices. */
export interface SheetOptions {
  readonly displayCard?: boolean | undefined;
  readonly cardItem?: object | undefined;
}
