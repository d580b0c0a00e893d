/** Types that a property accepts, parsed from metadata such as "Array<string|number>|null". */
export type SupportedTypes = { readonly typeCount?: number } & { readonly [name in TypeName]?: true };

type TypeName = 'any' | 'boolean' | 'number' | 'string' | 'array' | 'object' | 'null' | 'other';

const plainNames: readonly string[] = ['any', 'boolean', 'number', 'string', 'array', 'object', 'null'];
const isPlainName = (name: string): name is TypeName => plainNames.includes(name);

/**
 * Results by type string. A missing type shares the entry of the empty string, and callers with
 * the same string get the same object.
 */
const parsedTypes = new Map<string, SupportedTypes>();

export function getSupportedTypes(type: string | undefined): SupportedTypes {
  const key = type ?? '';
  let types = parsedTypes.get(key);
  if (!types) {
    types = parse(key);
    parsedTypes.set(key, types);
  }
  return types;
}

function parse(type: string): SupportedTypes {
  if (!type) return {};
  const members = splitMembers(type.toLowerCase());
  // "Array<string|number>|null" gives `array`, `null` and a `typeCount` of 2. The count is taken
  // before equal names merge: "Foo|Bar" gives just `other`, but also a `typeCount` of 2.
  return { ...Object.fromEntries(members.map((member) => [nameOf(member.trim()), true])), typeCount: members.length };
}

/**
 * Expects a trimmed member in lower case. Class names, function types and string literals end up
 * as `other`.
 */
function nameOf(member: string): TypeName {
  if (member.startsWith('array<')) return 'array';
  if (member.startsWith('object<')) return 'object';
  return isPlainName(member) ? member : 'other';
}

/** Splits at each "|" outside of angle brackets. */
function splitMembers(type: string): readonly string[] {
  // Starts with one empty member, so that characters before the first "|" have a place to go.
  const members = [''];
  let depth = 0;
  for (const [index, character] of [...type].entries()) {
    if (character === '<') depth += 1;
    // The ">" in the arrow of a function type isn't a closing bracket.
    if (character === '>' && type[index - 1] !== '=') depth -= 1;
    // In "array<string|number>|null" the first "|" is at depth 1 and stays in its member, while
    // the second is at depth 0 and starts a new one.
    if (character === '|' && depth === 0) members.push('');
    else members[members.length - 1] += character;
  }
  return members;
}
