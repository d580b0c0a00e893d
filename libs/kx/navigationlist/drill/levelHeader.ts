import type { ListHost } from '../../collections/listview/listHost.ts';
import { ListMenu, type MenuLine } from '../listMenu.ts';
import { makeIcon } from '../navLink.ts';

function makeButton(className: string, label: string, icon: string): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.className = className;
  button.ariaLabel = label;
  button.title = label;
  button.append(makeIcon(icon, 'kx-component-icon'));
  return button;
}

/** Header of a list that shows one level at a time, with the name of the level and a back button. */
export class LevelHeader {
  readonly #element = document.createElement('div');
  readonly #title = document.createElement('span');
  readonly #back: HTMLButtonElement;
  readonly #levels: HTMLButtonElement;
  #lines: readonly MenuLine[] = [];

  constructor(host: ListHost, goBack: (event: Event) => void, signal: AbortSignal) {
    const previous = document.createElement('span');
    previous.className = 'kx-navigationlist-previous-link';
    this.#title.className = 'kx-navigationlist-current-header';
    this.#title.dir = 'auto';
    previous.append(this.#title);
    this.#back = makeButton('kx-navigationlist-previous-button', host.translate('previousIcon'), 'chevron_left');
    this.#levels = makeButton('kx-navigationlist-hierarchical-button', host.translate('hierMenuBtnLabel'), 'menu');
    this.#levels.ariaHasPopup = 'menu';
    this.#element.className = 'kx-navigationlist-toolbar';
    this.#element.append(this.#back, previous, this.#levels);
    host.list.before(this.#element);
    const menu = new ListMenu(host.root, signal);
    // Clicking the name of the level also goes back.
    for (const part of [this.#back, previous]) part.addEventListener('click', goBack);
    this.#levels.addEventListener('click', (event) => menu.open(this.#lines, this.#levels, event));
    signal.addEventListener('abort', () => this.#element.remove());
  }

  /** `lines` are the levels above this one, starting at the top. */
  show(title: string, lines: readonly MenuLine[], hasMenu: boolean): void {
    this.#lines = lines;
    this.#title.textContent = title;
    this.#back.hidden = lines.length === 0;
    this.#levels.hidden = !hasMenu || lines.length === 0;
    this.#element.hidden = title === '' && lines.length === 0;
  }
}
