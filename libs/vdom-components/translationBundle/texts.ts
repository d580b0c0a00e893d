/** Where the environment keeps the texts of this library. */
export const componentTextsId = '@corvane/corvanekestrix-preact';

/** All texts of this library. A name in braces stands for what the caller gives under it. */
const english = {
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
  selectMultiple_countPlus: '{COUNT}+',
  selectMultiple_showFullList: 'Click to show the full list of values.',
  selector_selected: 'Checkbox checked',
  selector_unselected: 'Checkbox not checked',
  userAssistance_learnMore: 'Learn more',
  userAssistance_required: 'Required',
} as const;

type English = typeof english;
type ParameterOf<Text> = Text extends `${string}{${infer Name}}${string}` ? Name : never;

/** The texts of this library in one language, as functions that fill in what they are given. */
export type ComponentTexts = {
  readonly [Key in keyof English]: (parameters?: Readonly<Record<ParameterOf<English[Key]>, string>>) => string;
};

const writerOf =
  (text: string) =>
  (parameters: Readonly<Record<string, string>> = {}) =>
    text.replace(/\{(\w+)\}/g, (name, key) => parameters[key] ?? name);

/** English serves what a translation lacks. */
export function writeTexts(translation?: Partial<Record<keyof English, string>>): ComponentTexts;
export function writeTexts(translation = {}): unknown {
  const texts = Object.entries({ ...english, ...translation });
  return Object.fromEntries(texts.map(([key, text]) => [key, writerOf(text)]));
}
