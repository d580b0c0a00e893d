const separators = [' ', ',', '_', '-'];
const punctuation = /^\p{P}$/u;

/** Returns the text that replaces a record's missing picture. "Smith,John" is read as last name and first name. */
export function getInitials(name: unknown): string {
  if (typeof name !== 'string') return '';
  const separator = separators.find((candidate) => name.includes(candidate));
  const parts = separator ? name.split(separator) : [];
  if (separator === ',') parts.reverse();
  // Takes whole code points, or half an emoji would be shown.
  const firstLetters = parts.flatMap((part) => [...part].find((character) => !punctuation.test(character)) ?? []);
  return (firstLetters.length > 0 ? firstLetters : [...name]).slice(0, 2).join('').toUpperCase();
}
