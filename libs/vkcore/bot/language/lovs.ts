import { LOVDataProvider } from '../../data/lov/lovDataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import { BotLimits } from '../contract/vocabulary.ts';

export interface LovEntry {
  readonly LookupCode?: unknown;
  readonly Meaning?: unknown;
}

/** The lists of values that the assistant compares words with. */
export class BotLovProvider {
  static getInstance(): BotLovProvider {
    return Runtime.current.get(BotLovProvider);
  }

  /** Of a child's field by "child.field". What the device keeps comes first. Empty where there is none, or none can be read. */
  getLov(resource: string, field: string): Promise<readonly LovEntry[]> {
    return orElse(`The list of values of ${resource}.${field} could not be read: `, [], async () => {
      const provider = LOVDataProvider.getInstance();
      if (!(await provider.getLovAttribute(resource, field))?.lov) return [];
      const kept = (await provider.getLov(resource, field))?.getData();
      const items: unknown = Array.isArray(kept) ? kept : await provider.getLovFromRemote(resource, field);
      return Array.isArray(items) ? items.filter(isObject) : [];
    });
  }
}

const codeOf = ({ LookupCode }: LovEntry) => (typeof LookupCode === 'string' ? LookupCode : undefined);

/** The code itself, as the list writes it. */
export async function matchLovKey(resource: string, text: string, field: string): Promise<string | undefined> {
  const list = await BotLovProvider.getInstance().getLov(resource, field);
  const found = list.find((entry) => entry.Meaning && codeOf(entry)?.toLowerCase() === text.toLowerCase());
  return found && codeOf(found);
}

/** The code of the meaning that is most like the text, if any is like it at all. */
export async function matchLOVValue(resource: string, text: string, field: string): Promise<string | undefined> {
  const list = await BotLovProvider.getInstance().getLov(resource, field);
  const codes = new Map(list.map((entry) => [String(entry.Meaning ?? '').toLowerCase(), codeOf(entry)]));
  const [score = 0, meaning = ''] = findBestMatch(text.toLowerCase(), [...codes.keys()])[0] ?? [];
  return score >= BotLimits.LOV_MATCH_THRESHOLD ? codes.get(meaning) : undefined;
}
