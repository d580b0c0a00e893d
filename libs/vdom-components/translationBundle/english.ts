/** Texts that are the same in all languages. */
export const sameEverywhere = { selectMultiple_countPlus: '{COUNT}+' } as const;

/** Texts to translate. Callers provide the values for names in braces. */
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
/** Requires a translation to contain the same parameter as the English text. */
type SameParameter<Text> = Text extends `${string}{${infer Name}}${string}` ? `${string}{${Name}}${string}` : string;

/** There are no plural forms. If "1 values" is wrong in a language, its text has the number after a colon. */
export type Translation = { readonly [Key in keyof typeof english]: SameParameter<(typeof english)[Key]> };
