const rightToLeft = /[\u0590-\u08ff\u200f\ufb1d-\ufdff\ufe70-\ufefc]/;

/**
 * Returns a value for a placeholder of a text. Isolates values such as Arabic dates with invisible characters. Otherwise,
 * their parts would be shown in the wrong order in a text of another language.
 */
export const isolateText = (value: string): string => (rightToLeft.test(value) ? `\u2068${value}\u2069` : value);
