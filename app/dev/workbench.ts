import { Context } from 'kxs/kxcontext';
import { LatestRequest } from 'kxs/kxlatestanswer';
import { util, webstore } from 'vkcore';
import { make } from './make.ts';
import type { Piece } from './piece.ts';
import { replaceContent } from './replaceContent.ts';

const phoneUserAgent =
  'Mozilla/5.0 (Linux; Android 15; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Mobile Safari/537.36';

/** Pretends to be a phone. Elements choose their phone layout by the user agent, not by the width of the page. */
function actAsPhone(isPhone: boolean): void {
  if (isPhone) Object.defineProperty(navigator, 'userAgent', { configurable: true, value: phoneUserAgent });
  else Reflect.deleteProperty(navigator, 'userAgent');
}

interface Entry {
  /** Area and name, as in the URL. */
  readonly path: string;
  readonly area: string;
  readonly name: string;
  load(): Promise<{ readonly piece: Piece }>;
}

/** Returns a readable name, such as "Record card" for "recordCard". */
function wordsOf(name: string): string {
  const words = name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);
  return words.charAt(0).toUpperCase() + words.slice(1);
}

// Each piece is loaded separately, so that an error in one doesn't affect the others.
const files = import.meta.glob<{ piece: Piece }>(['./*/*.ts', '!./*/*.test.ts']);

const entries: readonly Entry[] = Object.entries(files).map(([file, load]) => {
  const path = file.slice('./'.length, -'.ts'.length);
  const [area = '', name = ''] = path.split('/').map(wordsOf);
  return { path, area, name, load };
});

/** Display options for pieces, with the labels of their buttons. */
const options = [
  ['phone', 'Phone'],
  ['rtl', 'Right to left'],
  ['large', 'Large text'],
  ['alone', 'Full page'],
] as const;

type Option = (typeof options)[number][0];

/** State of the page, as in its URL: `#theme/colours?rtl&large`. */
interface Address {
  /** Area and name, or only the name. Empty for the list. */
  readonly piece: string;
  readonly chosen: ReadonlySet<Option>;
}

function parseAddress(hash: string): Address {
  const [piece = '', query = ''] = hash.replace(/^#/, '').split('?');
  const names = query.split('&');
  return { piece, chosen: new Set(options.map(([name]) => name).filter((name) => names.includes(name))) };
}

function formatAddress({ piece, chosen }: Address): string {
  return `#${piece}${chosen.size > 0 ? `?${[...chosen].join('&')}` : ''}`;
}

function findElement<Type extends HTMLElement>(id: string, type: new () => Type): Type {
  const element = document.getElementById(id);
  if (!(element instanceof type)) throw new Error(`The workbench has no #${id}`);
  return element;
}

/** Whether the core is started. Loaded types don't prove it: samples of cards load them too, but don't set a server. */
function isCoreStarted(): boolean {
  const hasServer = Boolean(webstore.WebStoreFactory.getSessionStore().get(util.Constants.HOST_KEY));
  return (hasServer || util.Utility.isInDemoMode()) && util.Utility.getTypeLibResourceNames().length > 0;
}

/** The page around the pieces. Its URL contains its complete state. */
export class Workbench {
  readonly #search = findElement('search', HTMLInputElement);
  readonly #back = findElement('back', HTMLAnchorElement);
  readonly #title = findElement('title', HTMLElement);
  readonly #stage = findElement('stage', HTMLElement);
  readonly #links = new Map(entries.map((entry) => [entry, make('a', {}, entry.name)]));
  readonly #buttons = new Map(
    options.map(([name, label]) => {
      const onclick = () => this.#toggle(name);
      return [name, make('button', { type: 'button', className: 'vkm-chip', onclick }, label)];
    }),
  );
  #shownEntry: Entry | undefined;
  #displayMode = '';
  readonly #latest = new LatestRequest();
  #endPiece: (() => void) | undefined;

  start(): void {
    const areas = new Set(entries.map(({ area }) => area));
    for (const area of areas) {
      const links = [...this.#links].filter(([entry]) => entry.area === area).map(([, link]) => link);
      findElement('pieces', HTMLElement).append(make('section', {}, make('h2', {}, area), ...links));
    }
    findElement('options', HTMLElement).append(...this.#buttons.values());
    this.#search.addEventListener('input', () => this.#filter());
    window.addEventListener('hashchange', () => this.#show());
    this.#show();
  }

  #filter(): void {
    const searchText = this.#search.value.trim().toLowerCase();
    for (const [{ area, name }, link] of this.#links) {
      link.hidden = !`${area} ${name}`.toLowerCase().includes(searchText);
    }
  }

  #toggle(option: (typeof options)[number][0]): void {
    const { piece, chosen } = parseAddress(location.hash);
    const newChosen = new Set(chosen);
    if (!newChosen.delete(option)) newChosen.add(option);
    location.hash = formatAddress({ piece, chosen: newChosen });
  }

  #show(): void {
    const { piece, chosen } = parseAddress(location.hash);
    const entry = entries.find(({ path }) => path === piece || path.endsWith(`/${piece}`));
    const page = document.documentElement;
    page.dir = chosen.has('rtl') ? 'rtl' : 'ltr';
    page.classList.toggle('workbench-open', entry !== undefined);
    for (const [name, button] of this.#buttons) {
      page.classList.toggle(`workbench-${name}`, chosen.has(name));
      button.ariaPressed = `${chosen.has(name)}`;
    }
    for (const [{ path }, link] of this.#links) {
      link.href = formatAddress({ piece: path, chosen });
      link.ariaCurrent = path === entry?.path ? 'page' : null;
    }
    this.#back.href = formatAddress({ piece: '', chosen });
    const isPhone = chosen.has('phone');
    const displayMode = `${isPhone} ${page.dir}`;
    const hasChanged = entry !== this.#shownEntry || displayMode !== this.#displayMode;
    this.#displayMode = displayMode;
    actAsPhone(isPhone);
    // Elements choose their layout when they are created, so the piece is opened again.
    if (hasChanged) void this.#open(entry);
  }

  async #open(entry: Entry | undefined): Promise<void> {
    const isLatest = this.#latest.start();
    this.#shownEntry = entry;
    this.#endPiece?.();
    this.#endPiece = undefined;
    replaceContent(this.#stage);
    delete this.#stage.dataset.drawn;
    this.#title.textContent = entry?.name ?? '';
    if (!entry) return;
    try {
      const { piece } = await entry.load();
      if (!isLatest()) return;
      this.#title.textContent = piece.title;
      await this.#draw(piece, isLatest);
    } catch (error) {
      if (isLatest()) this.#stage.append(make('p', { className: 'workbench-failure' }, String(error)));
    }
    // Tests wait for this attribute before they check the piece.
    if (isLatest()) this.#stage.dataset.drawn = entry.path;
  }

  async #draw(piece: Piece, isLatest: () => boolean): Promise<void> {
    const host = make('div', { className: 'workbench-host' });
    this.#stage.append(host);
    if (piece.needsCore && !isCoreStarted()) {
      host.append(
        make('p', { className: 'workbench-note' }, 'Start the core first: see "Bootstrap" or "Demo" in the list.'),
      );
      return;
    }
    if (!piece.isBound) host.dataset.kxBindingProvider = 'none';
    const rendered = piece.render(host);
    // Must not await synchronous pieces: their `end` has to be stored immediately, so that opening the next piece calls
    // it.
    const end = rendered instanceof Promise ? await rendered : rendered;
    if (typeof end === 'function') {
      if (isLatest()) this.#endPiece = end;
      else end();
    }
    await Context.getPageContext().getBusyContext().whenReady();
  }
}
