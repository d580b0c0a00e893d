import { Translations } from 'kxs/kxtranslation';
import { log, Runtime } from 'vkcore';

/** By group and name, such as "labels.ok". Parts beyond the second mean nothing. */
type Texts = Readonly<Record<string, unknown>>;

type Restore = () => void;

function replaceText(key: string, text: unknown): Restore | undefined {
  if (typeof text !== 'string') throw new TypeError(`The text "${key}" is no text`);
  const [name, entry] = key.split('.');
  const group = name ? Translations.getResource(name) : undefined;
  if (typeof group !== 'object' || !entry) return undefined;
  const before = Object.hasOwn(group, entry) ? group[entry] : undefined;
  if (before === text) return undefined;
  group[entry] = text;
  return () => {
    if (before === undefined) delete group[entry];
    else group[entry] = before;
  };
}

/** The company's own words in place of the app's, until its user signs out. */
export class CompanyTexts {
  #texts: Texts = {};
  #restores: Restore[] = [];

  constructor({ ended }: Runtime) {
    document.addEventListener('logoutComplete', () => this.use({}), { signal: ended });
    ended.addEventListener('abort', () => this.use({}));
  }

  static getInstance(): CompanyTexts {
    return Runtime.current.get(CompanyTexts);
  }

  use(texts: Texts): void {
    for (const restore of this.#restores.reverse()) restore();
    this.#restores = [];
    this.#texts = texts;
    this.apply();
  }

  /** To be called again when a screen has brought further texts of the app. */
  apply(): void {
    for (const [key, text] of Object.entries(this.#texts)) {
      try {
        const restore = replaceText(key, text);
        if (restore) this.#restores.push(restore);
      } catch (error) {
        log.VKCoreLogger.getLogger().error('A text of the company could not be used: ', error);
      }
    }
  }
}
