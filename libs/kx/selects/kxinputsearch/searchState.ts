/** What the user is doing in a search field. */
export interface SearchState {
  /** What they wrote. */
  readonly filterText: string;
  readonly dropdownOpen: boolean;
  /** -1 for none. */
  readonly focusedSuggestionIndex: number;
  /** Whether the rest of a suggestion may be written for them. */
  readonly showAutocompleteText: boolean;
}

/** What the field shows. */
export interface ShownText {
  readonly text: string;
  /** Where the part begins that the user did not write. */
  readonly completedFrom?: number;
  /** A suggestion that has the written text somewhere inside, to be shown behind it. */
  readonly floating?: string;
}

export const restingAt = (filterText: string): SearchState => ({
  filterText,
  dropdownOpen: false,
  focusedSuggestionIndex: -1,
  showAutocompleteText: false,
});

const beginsWith = (text: string, start: string) => text.toLowerCase().startsWith(start.toLowerCase());

/** Users who delete letters would get them back from a completion. */
export function write({ filterText: before }: SearchState, filterText: string): SearchState {
  const showAutocompleteText = filterText !== '' && !beginsWith(before, filterText);
  return { filterText, dropdownOpen: true, focusedSuggestionIndex: -1, showAutocompleteText };
}

/** The first suggestion completes what was written, so that the Enter key takes what the field shows. */
export function receive(state: SearchState, texts: readonly string[]): SearchState {
  const [first = ''] = texts;
  const isCompleted = state.showAutocompleteText && beginsWith(first, state.filterText);
  return { ...state, focusedSuggestionIndex: isCompleted ? 0 : -1 };
}

/** For the arrow keys. They open the suggestions first. */
export function move(state: SearchState, step: 1 | -1, count: number): SearchState {
  if (!state.dropdownOpen) return { ...state, dropdownOpen: true };
  const next = Math.min(Math.max(state.focusedSuggestionIndex + step, 0), count - 1);
  return { ...state, focusedSuggestionIndex: next };
}

export function showText(
  { filterText, focusedSuggestionIndex: index }: SearchState,
  texts: readonly string[],
): ShownText {
  const text = texts[index];
  if (text === undefined) return { text: filterText };
  if (index > 0 || filterText === '') return { text };
  if (!beginsWith(text, filterText)) return { text: filterText, floating: text };
  return { text: filterText + text.slice(filterText.length), completedFrom: filterText.length };
}
