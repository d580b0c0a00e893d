/** What the menu reads of an action. */
export interface MenuAction {
  readonly label: string;
  readonly icon?: string | undefined;
  /** For the log of usage. */
  readonly name?: string | undefined;
  /** The code that says what is done. */
  readonly value?: string | undefined;
  readonly children?: MenuChildren | undefined;
}

/** What an action asks back. */
export interface MenuChildren {
  readonly text?: string | undefined;
  readonly childActions: readonly MenuAction[];
  /** Only the choices are shown, neither the action nor the text. */
  readonly hiddenParent?: boolean | undefined;
}

/** A copy of the action's plain data: compare it by what it holds. */
export type PickedAction<Action extends MenuAction> = Action & {
  readonly childActionSelected?: NonNullable<Action['children']>['childActions'][number];
};

export interface ContextualSheetParams<Action extends MenuAction = MenuAction> {
  readonly items: readonly Action[];
  /** Is not called when the user leaves without a choice. */
  callback(action: PickedAction<Action>): void;
  /** The id of the card that the menu covers. */
  readonly parentId: string;
  /** Says whose menu it is, since it hides the card. */
  readonly title?: string | undefined;
}
