/** Four fit. Of more, three are shown, which leaves the fourth place to a button for the rest. */
export const buttonsToShow = <Action>(actions: readonly Action[]): readonly Action[] =>
  actions.slice(0, actions.length > 4 ? 3 : 4);
