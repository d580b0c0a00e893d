/** Texts by key. Groups can be nested. */
export interface StringGroup {
  [key: string]: string | StringGroup;
}

/** Returns the text or group at a dotted key. Ignores inherited members. */
export function findString(group: StringGroup, key: string): string | StringGroup | undefined {
  let found: string | StringGroup | undefined = group;
  for (const part of key ? key.split('.') : []) {
    if (typeof found !== 'object' || !Object.hasOwn(found, part)) return undefined;
    found = found[part];
  }
  return found;
}

/**
 * Updates groups in place, so that code with a reference to a group sees the new texts. Keeps texts that were changed
 * after `earlierTexts` was copied.
 */
export function replaceStrings(groups: StringGroup, texts: StringGroup, earlierTexts: StringGroup = groups): void {
  for (const [key, value] of Object.entries(texts)) {
    const current = groups[key];
    const earlierValue = earlierTexts[key];
    if (typeof value === 'string') {
      if (current === earlierValue) groups[key] = value;
      continue;
    }
    const group = typeof current === 'object' ? current : {};
    groups[key] = group;
    replaceStrings(group, value, typeof earlierValue === 'object' ? earlierValue : {});
  }
}
