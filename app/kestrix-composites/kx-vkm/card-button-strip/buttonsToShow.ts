/** Returns up to four actions. If there are more, returns only three, to leave room for a "More" button. */
export const buttonsToShow = <Action>(actions: readonly Action[]): readonly Action[] =>
  actions.slice(0, actions.length > 4 ? 3 : 4);
