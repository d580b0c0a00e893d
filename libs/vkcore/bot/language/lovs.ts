import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';

export interface LovEntry {
  readonly LookupCode?: unknown;
  readonly Meaning?: unknown;
}

/** Provides the lists of values that the assistant compares words with. */
export class BotLovProvider {
  static getInstance(): BotLovProvider {
    return Runtime.current.get(BotLovProvider);
  }

  /**
   * Returns a field's list of values, preferably from the device. Fields of child items are written as "child.field".
   * Empty if there is no list, or if it can't be read.
   */
  getLov(resource: string, field: string): Promise<readonly LovEntry[]> {
    return orElse(`Failed to read the list of values of ${resource}.${field}: `, [], async () => {
      const provider = LOVDataProvider.getInstance();
      if (!(await provider.getLovAttribute(resource, field))?.lov) return [];
      const storedItems = (await provider.getLov(resource, field))?.getData();
      const items: unknown = Array.isArray(storedItems)
        ? storedItems
        : await provider.getLovFromRemote(resource, field);
      return Array.isArray(items) ? items.filter(isObject) : [];
    });
  }
}

const codeOf = ({ LookupCode }: LovEntry) => (typeof LookupCode === 'string' ? LookupCode : undefined);

/** Returns the code that equals the text, ignoring case. Uses the spelling in the list. */
export async function matchLovKey(resource: string, text: string, field: string): Promise<string | undefined> {
  const list = await BotLovProvider.getInstance().getLov(resource, field);
  const found = list.find((entry) => entry.Meaning && codeOf(entry)?.toLowerCase() === text.toLowerCase());
  return found && codeOf(found);
}

/** Returns the code whose meaning equals the text, ignoring case. */
export async function matchLOVValue(resource: string, text: string, field: string): Promise<string | undefined> {
  const list = await BotLovProvider.getInstance().getLov(resource, field);
  const found = list.findLast(({ Meaning }) => String(Meaning ?? '').toLowerCase() === text.toLowerCase());
  return found && codeOf(found);
}
