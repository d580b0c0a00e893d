/** The members of an action that the menu uses. */
export interface MenuAction {
  readonly label: string;
  readonly icon?: string | undefined;
  /** Name in the usage log. */
  readonly name?: string | undefined;
  /** Code of the operation. */
  readonly value?: string | undefined;
  readonly children?: MenuChildren | undefined;
  /** Shows the action in red. */
  readonly isDangerous?: boolean | undefined;
}

/** A question that an action asks, and its possible answers. */
export interface MenuChildren {
  readonly text?: string | undefined;
  readonly childActions: readonly MenuAction[];
  /** True if only the answers are shown, without the action and the text. */
  readonly hiddenParent?: boolean | undefined;
}

/** A copy of the action's plain data. Compare its members, since it isn't the same object. */
export type PickedAction<Action extends MenuAction> = Action & {
  readonly childActionSelected?: NonNullable<Action['children']>['childActions'][number];
};

export interface ContextualSheetParams<Action extends MenuAction = MenuAction> {
  readonly items: readonly Action[];
  /** Not called when the user closes the menu without a choice. */
  callback(action: PickedAction<Action>): void;
  /** Id of the card that the menu covers. */
  readonly parentId: string;
  /** Tells users which card the menu belongs to, since the menu hides it. */
  readonly title?: string | undefined;
}
