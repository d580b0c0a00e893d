const separators = [' ', ',', '_', '-'];

/** What stands for a record without a picture. "Smith,John" is read as last name and first name. */
export function getInitials(name: unknown): string {
  if (typeof name !== 'string') return '';
  const separator = separators.find((candidate) => name.includes(candidate));
  const parts = separator ? name.split(separator) : [];
  if (separator === ',') parts.reverse();
  // By code point, or half an emoji would be shown.
  const firsts = parts.flatMap(([first]) => first ?? []);
  return (firsts.length > 0 ? firsts : [...name]).slice(0, 2).join('').toUpperCase();
}
