/*
 * Builds the bar above a sliding list and keeps it in step with the visible level. The constructor
 * creates the elements once and inserts them before the list; after that, `show` only changes the
 * text, the menu entries and what is hidden. Going back is left to the callback, and the abort
 * signal removes the bar again.
 */
import type { ListHost } from '../../collections/listview/listHost.ts';
import { ListMenu, type MenuEntry } from '../listMenu.ts';
import { makeIcon } from '../navLink.ts';

/**
 * The label serves as both accessible name and tooltip, since the button shows only an icon. The
 * explicit type keeps it from submitting a surrounding form.
 */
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
  readonly #backButton: HTMLButtonElement;
  readonly #levelsButton: HTMLButtonElement;
  #menuEntries: readonly MenuEntry[] = [];

  constructor(host: ListHost, goBack: (event: Event) => void, signal: AbortSignal) {
    const previousLink = document.createElement('span');
    previousLink.className = 'kx-navigationlist-previous-link';
    this.#title.className = 'kx-navigationlist-current-header';
    // The name of a level can be in a script that runs against the direction of the page.
    this.#title.dir = 'auto';
    previousLink.append(this.#title);
    this.#backButton = makeButton('kx-navigationlist-previous-button', host.translate('previousIcon'), 'chevron_left');
    this.#levelsButton = makeButton(
      'kx-navigationlist-hierarchical-button',
      host.translate('hierMenuBtnLabel'),
      'menu',
    );
    this.#levelsButton.ariaHasPopup = 'menu';
    this.#element.className = 'kx-navigationlist-toolbar';
    this.#element.append(this.#backButton, previousLink, this.#levelsButton);
    host.list.before(this.#element);
    const menu = new ListMenu(host.root, signal);
    // Clicking the name of the level also goes back.
    for (const part of [this.#backButton, previousLink]) part.addEventListener('click', goBack);
    // Reads the entries at the time of the click, so the menu matches the latest call of `show`.
    this.#levelsButton.addEventListener('click', (event) => menu.open(this.#menuEntries, this.#levelsButton, event));
    signal.addEventListener('abort', () => this.#element.remove());
  }

  /** `menuEntries` are the levels above this one, starting at the top. */
  show(title: string, menuEntries: readonly MenuEntry[], hasMenu: boolean): void {
    this.#menuEntries = menuEntries;
    this.#title.textContent = title;
    this.#backButton.hidden = menuEntries.length === 0;
    this.#levelsButton.hidden = !hasMenu || menuEntries.length === 0;
    // At the top there are no entries, so both buttons are hidden. A root label such as "World"
    // still keeps the bar visible; with an empty one, nothing would be left to show.
    this.#element.hidden = title === '' && menuEntries.length === 0;
  }
}
