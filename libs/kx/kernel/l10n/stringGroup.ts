/** Texts by key, in groups that may hold further groups. */
export interface StringGroup {
  [key: string]: string | StringGroup;
}

/** What stands under the parts of a key. Members that every object has are no texts. */
export function findString(group: StringGroup, key: string): string | StringGroup | undefined {
  let found: string | StringGroup | undefined = group;
  for (const part of key ? key.split('.') : []) {
    if (typeof found !== 'object' || !Object.hasOwn(found, part)) return undefined;
    found = found[part];
  }
  return found;
}

/**
 * Writes texts into groups in place, so that code that holds a group sees them. A text stays when somebody changed it
 * after `before` was copied.
 */
export function replaceStrings(groups: StringGroup, texts: StringGroup, before: StringGroup = groups): void {
  for (const [key, value] of Object.entries(texts)) {
    const current = groups[key];
    const earlier = before[key];
    if (typeof value === 'string') {
      if (current === earlier) groups[key] = value;
      continue;
    }
    const group = typeof current === 'object' ? current : {};
    groups[key] = group;
    replaceStrings(group, value, typeof earlier === 'object' ? earlier : {});
  }
}
