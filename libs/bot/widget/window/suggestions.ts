import { Constants } from '../../constants.ts';
import type { DOMUtil } from '../dom/domUtil.ts';

/** Minimum length of a query. Shorter ones would have too many matches. */
const minQueryLength = 3;

/** Time without input after which suggestions are requested, in milliseconds. */
const queryDelay = 300;

export interface SuggestionEvents {
  /** Requests suggestions. The results are passed to `display`. */
  readonly onQuery: (query: string) => void;
  /** Called with the text for the input while the user moves through the suggestions. */
  readonly onHighlight: (text: string) => void;
  readonly onChoose: (text: string) => void;
}

/**
 * Splits a text into the parts before, inside and after the typed text. Undefined if it doesn't contain the typed text.
 */
export function splitAtMatch(text: string, typed: string): readonly [string, string, string] | undefined {
  const start = typed ? text.toLowerCase().indexOf(typed.toLowerCase()) : -1;
  const end = start + typed.length;
  return start < 0 ? undefined : [text.slice(0, start), text.slice(start, end), text.slice(end)];
}

/** Suggested messages above the input, with the best suggestion at the bottom. */
export class SuggestionList {
  readonly #util: DOMUtil;
  readonly #events: SuggestionEvents;
  readonly #container: HTMLElement;
  #popup: HTMLElement | undefined;
  /** Position of the highlighted suggestion, counted upwards. 0 is the input. */
  #position = 0;
  #query = '';
  #stopTimer = () => {};

  constructor(util: DOMUtil, container: HTMLElement, events: SuggestionEvents) {
    this.#util = util;
    this.#container = container;
    this.#events = events;
  }

  /** Call this when the user has changed the text. */
  updateQuery(typed: string): void {
    this.#stopTimer();
    this.#query = typed.trim();
    if (this.#query.length < minQueryLength) this.#hide();
    else this.#stopTimer = this.#util.after(queryDelay, () => this.#events.onQuery(this.#query));
  }

  /** Shows suggestions, unless the list was closed or the text was deleted in the meantime. */
  display(suggestions: readonly string[]): void {
    this.#hide();
    if (suggestions.length === 0 || !this.#query) return;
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

  /** Returns whether the list handled the key. */
  handleKey(code: string): boolean {
    const items = [...(this.#popup?.children ?? [])].toReversed();
    const step = { ArrowUp: 1, ArrowDown: -1 }[code];
    if (items.length === 0 || !step) return false;
    this.#position = Math.min(Math.max(this.#position + step, 0), items.length);
    const highlighted = items[this.#position - 1];
    const active = this.#util.cssClass('autocomplete-active');
    for (const item of items) item.classList.toggle(active, item === highlighted);
    highlighted?.scrollIntoView({ block: 'nearest' });
    this.#events.onHighlight(highlighted?.textContent ?? this.#query);
    return true;
  }

  /** Also cancels a scheduled request. */
  close(): void {
    this.#stopTimer();
    this.#query = '';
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
    const [before, match, after] = splitAtMatch(text, this.#query) ?? [text, '', ''];
    const bold = document.createElement('strong');
    bold.textContent = match;
    item.append(before, ...(match ? [bold] : []), after);
    item.addEventListener('click', () => this.#events.onChoose(text));
    return item;
  }
}
