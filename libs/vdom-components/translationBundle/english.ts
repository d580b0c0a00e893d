/** What says the same in every language. */
export const sameEverywhere = { selectMultiple_countPlus: '{COUNT}+' } as const;

/** What each language writes in its own way. A name in braces stands for what the caller gives under it. */
export const english = {
  close: 'Close',
  error: 'Error',
  warn: 'Warning',
  info: 'info',
  confirmation: 'Confirmation',
  progressIndeterminate: 'In Progress',
  inputPassword_show: 'Show Password',
  inputPassword_hide: 'Hide Password',
  inputPassword_hidden: 'Password Hidden',
  formControl_clear: 'Clear',
  formControl_loading: 'Loading',
  formControl_maxLengthExceeded: 'Maximum length {MAX_LENGTH} exceeded.',
  formControl_maxLengthRemaining: '{CHARACTER_COUNT} characters left.',
  select_noMatchesFound: 'No matches found',
  select_oneMatchFound: 'One match found',
  select_sizeMatchesFound: '{TOTAL_SIZE} matches found',
  select_sizeOrMoreMatchesFound: '{TOTAL_SIZE} or more matches found',
  selectMultiple_showSelectedValues: 'Show selected values only.',
  selectMultiple_valuesSelected: '{VALUE_COUNT} values selected.',
  selectMultiple_showFullList: 'Click to show the full list of values.',
  selector_selected: 'Checkbox checked',
  selector_unselected: 'Checkbox not checked',
  userAssistance_learnMore: 'Learn more',
  userAssistance_required: 'Required',
} as const;

export type ParameterOf<Text> = Text extends `${string}{${infer Name}}${string}` ? Name : never;
type SameParameter<Text> = Text extends `${string}{${infer Name}}${string}` ? `${string}{${Name}}${string}` : string;

/** Nothing is counted in words: a language for which "1 values" is wrong writes the number behind a colon. */
export type Translation = { readonly [Key in keyof typeof english]: SameParameter<(typeof english)[Key]> };
