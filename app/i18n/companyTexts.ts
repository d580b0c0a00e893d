import { Config } from 'kxs/kxconfig';
import { type StringGroup, Translations } from 'kxs/kxtranslation';
import { log, Runtime } from 'vkcore';
import { updateTexts } from './translate.ts';

/** Texts by group and name, such as "labels.ok". Further parts of a key are ignored. */
type Texts = Readonly<Record<string, unknown>>;

const toPath = (key: string) => key.split('.', 2).join('.');

function readTexts(texts: Texts): ReadonlyMap<string, string> {
  const found = new Map<string, string>();
  for (const [key, text] of Object.entries(texts)) {
    if (typeof text === 'string') found.set(toPath(key), text);
    else log.VKCoreLogger.getLogger().error(`Ignored a company text: the value of "${key}" is not a string`);
  }
  return found;
}

/** Sets a text, or deletes the old one if `text` is undefined. Returns false if the group doesn't exist. */
function write(path: string, text: StringGroup[string] | undefined): boolean {
  const [name, entry] = path.split('.');
  const group = name && entry ? Translations.getResource(name) : undefined;
  if (typeof group !== 'object' || !entry) return false;
  if (text === undefined) delete group[entry];
  else group[entry] = text;
  return true;
}

/** Replaces the app's texts with the company's own, until the user signs out. */
export class CompanyTexts {
  #texts: ReadonlyMap<string, string> = new Map();
  /** App texts that are replaced by the company's, by key. Undefined if the app hadn't defined one yet. */
  readonly #replaced = new Map<string, StringGroup[string] | undefined>();

  constructor({ ended }: Runtime) {
    document.addEventListener('logoutComplete', () => this.use({}), { signal: ended });
    const endFollowing = Config.followStrings((texts) => this.#replaceAgain(texts));
    ended.addEventListener('abort', () => {
      endFollowing();
      this.use({});
    });
  }

  static getInstance(): CompanyTexts {
    return Runtime.current.get(CompanyTexts);
  }

  use(texts: Texts): void {
    for (const [path, appText] of this.#replaced) write(path, appText);
    this.#replaced.clear();
    this.#texts = readTexts(texts);
    for (const [path, text] of this.#texts) this.#replace(path, text);
    updateTexts();
  }

  /** Restores the company's texts after a topic that loaded later has overwritten them. */
  #replaceAgain(texts: StringGroup): void {
    for (const [name, group] of Object.entries(texts)) {
      if (typeof group === 'string') continue;
      for (const entry of Object.keys(group)) {
        const path = `${name}.${entry}`;
        const text = this.#texts.get(path);
        if (text !== undefined) this.#replace(path, text, group[entry]);
      }
    }
  }

  #replace(path: string, text: string, appText = Translations.getResource(path)): void {
    if (write(path, text)) this.#replaced.set(path, appText);
  }
}
