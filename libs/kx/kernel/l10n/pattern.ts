/** Values for the placeholders, by number in an array or by name in a record. */
export type PatternParameters = readonly unknown[] | Readonly<Record<string, unknown>>;

function textOf(parameters: PatternParameters, key: string): string {
  if (!Object.hasOwn(parameters, key)) return 'null';
  const value: unknown = Reflect.get(parameters, key);
  return value === undefined || value === null ? '' : String(value);
}

/**
 * Replaces placeholders such as "{0}" or "{name}". Ignores everything after a comma or space inside them. "$" escapes
 * the next character. Text between "[[" and the next "]" is removed, and single brackets are dropped.
 */
export function fillPattern(pattern: string, parameters: PatternParameters): string {
  let text = '';
  let key = '';
  let keyClosed = false;
  let inPlaceholder = false;
  let brackets = 0;
  let escaped = false;

  const addOrdinary = (character: string) => {
    if (inPlaceholder) {
      if (character === ',' || character === ' ') keyClosed = true;
      else if (!keyClosed) key += character;
    } else if (brackets < 2) {
      text += character;
    }
  };

  for (const character of pattern) {
    if (escaped) {
      escaped = false;
      addOrdinary(character);
    } else if (character === '$') {
      escaped = true;
    } else if (character === '{') {
      if (brackets < 2 && !inPlaceholder) {
        inPlaceholder = true;
        keyClosed = false;
        key = '';
      }
    } else if (character === '}') {
      if (inPlaceholder && key) text += textOf(parameters, key);
      inPlaceholder = false;
    } else if (character === '[') {
      if (!inPlaceholder) brackets = Math.min(brackets + 1, 2);
    } else if (character === ']') {
      brackets = Math.max(brackets - 1, 0);
    } else {
      addOrdinary(character);
    }
  }
  return text;
}
