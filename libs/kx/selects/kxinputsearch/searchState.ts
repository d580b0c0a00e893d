/** State of a search field. */
export interface SearchState {
  /** The typed text. */
  readonly filterText: string;
  /** Whether the user is in the field, and has typed a text that isn't submitted yet. */
  readonly isTyping: boolean;
  readonly dropdownOpen: boolean;
  /** -1 for none. */
  readonly focusedSuggestionIndex: number;
  /** Whether a suggestion may complete the typed text. */
  readonly showAutocompleteText: boolean;
  /** Whether the focused suggestion completes the typed text. Otherwise, it replaces the text. */
  readonly isCompletion: boolean;
}

/** Text that the field shows. */
export interface ShownText {
  readonly text: string;
  /** Index at which the completed part begins. Undefined if the user typed the whole text. */
  readonly completedFrom?: number;
  /** A suggestion that doesn't begin with the typed text. It is shown after the text. */
  readonly floating?: string;
}

export const closedState = (filterText: string): SearchState => ({
  filterText,
  isTyping: false,
  dropdownOpen: false,
  focusedSuggestionIndex: -1,
  showAutocompleteText: false,
  isCompletion: false,
});

const beginsWith = (text: string, start: string) => text.toLowerCase().startsWith(start.toLowerCase());

/** Turns off completion while the user deletes letters, because it would add them again. */
export function typeText({ filterText: previousText }: SearchState, filterText: string): SearchState {
  const showAutocompleteText = filterText !== '' && !beginsWith(previousText, filterText);
  return { ...closedState(filterText), isTyping: true, dropdownOpen: true, showAutocompleteText };
}

/** Focuses the first suggestion if it completes the typed text, so that Enter submits the displayed text. */
export function receiveSuggestions(state: SearchState, texts: readonly string[]): SearchState {
  const [first = ''] = texts;
  const isCompleted = state.showAutocompleteText && beginsWith(first, state.filterText);
  return { ...state, focusedSuggestionIndex: isCompleted ? 0 : -1, isCompletion: isCompleted };
}

/** Handles the arrow keys. If the suggestions are closed, the first key only opens them. */
export function moveFocus(state: SearchState, step: 1 | -1, count: number): SearchState {
  if (!state.dropdownOpen) return { ...state, dropdownOpen: true };
  const next = Math.min(Math.max(state.focusedSuggestionIndex + step, 0), count - 1);
  return { ...state, focusedSuggestionIndex: next, isCompletion: next === 0 };
}

export function getShownText(
  { filterText, focusedSuggestionIndex: index, isCompletion }: SearchState,
  texts: readonly string[],
): ShownText {
  const text = texts[index];
  if (text === undefined) return { text: filterText };
  if (!isCompletion || filterText === '') return { text };
  if (!beginsWith(text, filterText)) return { text: filterText, floating: text };
  return { text: filterText + text.slice(filterText.length), completedFrom: filterText.length };
}
