import { Constants } from '../../constants.ts';
import type { DOMUtil } from '../dom/domUtil.ts';

/** Below this length, too much would fit. */
const shortestQuery = 3;

/** Milliseconds without a key, after which the user seems to want help. */
const pause = 300;

export interface SuggestionEvents {
  /** Asks for suggestions, which come back through `display`. */
  readonly onQuery: (query: string) => void;
  /** Fills the input while the user goes through the suggestions. */
  readonly onHighlight: (text: string) => void;
  readonly onChoose: (text: string) => void;
}

/** The text in three parts, of which the second is what was typed. Undefined where it doesn't occur. */
export function splitAtMatch(text: string, typed: string): readonly [string, string, string] | undefined {
  const start = typed ? text.toLowerCase().indexOf(typed.toLowerCase()) : -1;
  const end = start + typed.length;
  return start < 0 ? undefined : [text.slice(0, start), text.slice(start, end), text.slice(end)];
}

/** What the user may want to say, listed above the input, the best suggestion next to it. */
export class SuggestionList {
  readonly #util: DOMUtil;
  readonly #events: SuggestionEvents;
  readonly #container: HTMLElement;
  #popup: HTMLElement | undefined;
  /** Counts upwards from the input, where it is 0. */
  #position = 0;
  #typed = '';
  #stopTimer = () => {};

  constructor(util: DOMUtil, container: HTMLElement, events: SuggestionEvents) {
    this.#util = util;
    this.#container = container;
    this.#events = events;
  }

  /** Call it when the user has changed the text. */
  follow(typed: string): void {
    this.#stopTimer();
    this.#typed = typed.trim();
    if (this.#typed.length < shortestQuery) this.#hide();
    else this.#stopTimer = this.#util.after(pause, () => this.#events.onQuery(this.#typed));
  }

  /** Does nothing when the answer comes after the user has moved on. */
  display(suggestions: readonly string[]): void {
    this.#hide();
    if (suggestions.length === 0 || !this.#typed) return;
    this.#popup = this.#util.createDiv([
      'autocomplete-items',
      ...(this.#util.settings.enableAttachment ? [] : ['no-attach']),
    ]);
    this.#popup.id = 'chat_widget_suggestions';
    this.#popup.role = 'list';
    const shown = suggestions.slice(0, Constants.MAX_SUGGESTIONS_COUNT);
    this.#popup.append(...shown.toReversed().map((text) => this.#createItem(text)));
    this.#container.append(this.#popup);
  }

  /** Returns whether the key was one for the list. */
  followKey(code: string): boolean {
    const items = [...(this.#popup?.children ?? [])].toReversed();
    const step = { ArrowUp: 1, ArrowDown: -1 }[code];
    if (items.length === 0 || !step) return false;
    this.#position = Math.min(Math.max(this.#position + step, 0), items.length);
    const chosen = items[this.#position - 1];
    const active = this.#util.cssClass('autocomplete-active');
    for (const item of items) item.classList.toggle(active, item === chosen);
    chosen?.scrollIntoView({ block: 'nearest' });
    this.#events.onHighlight(chosen?.textContent ?? this.#typed);
    return true;
  }

  /** Also forgets what it was about to ask. */
  close(): void {
    this.#stopTimer();
    this.#typed = '';
    this.#hide();
  }

  #hide(): void {
    this.#popup?.remove();
    this.#popup = undefined;
    this.#position = 0;
  }

  #createItem(text: string): HTMLElement {
    const item = this.#util.createDiv([], '');
    item.role = 'listitem';
    const [before, match, after] = splitAtMatch(text, this.#typed) ?? [text, '', ''];
    const bold = document.createElement('strong');
    bold.textContent = match;
    item.append(before, ...(match ? [bold] : []), after);
    item.addEventListener('click', () => this.#events.onChoose(text));
    return item;
  }
}
