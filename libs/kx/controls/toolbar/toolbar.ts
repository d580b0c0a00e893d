import { type ElementOf, element } from '../../elements/element.ts';
import { oneOf } from '../../elements/property.ts';
import { keepFocusInside } from '../../kernel/dom/keepFocusInside.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { chromings } from '../button/chroming.ts';
import './toolbar.css';

const toolbar = element(
  'kx-toolbar',
  {
    /** Chroming of the buttons inside that have none of their own. */
    chroming: oneOf(...chromings)
      .or('borderless')
      .provides('containerChroming', { default: 'borderless' }),
  },
  { methods: ['refresh'] },
);

export type ToolbarOptions = OptionsOf<typeof toolbar>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-toolbar': ElementOf<typeof toolbar, Toolbar>;
  }
}

/** Returns the element that gets the focus for a button. */
const focusElementOf = (button: HTMLElement): HTMLElement =>
  button.matches('button, input, a') ? button : (button.querySelector<HTMLElement>('button, input') ?? button);

const isRadio = (element: HTMLElement): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.type === 'radio';

const canBeUsed = (button: HTMLElement) => !button.classList.contains('kx-disabled') && button.checkVisibility();

/** Buttons and sets of buttons that share a single tab stop. Arrow keys move between them. */
export class Toolbar extends BaseComponent<ToolbarOptions> {
  static override readonly widgetName: string = 'kxToolbar';
  static override readonly defaults: object = toolbar.defaults;

  /** The button that was used last. The Tab key returns to it. */
  #lastUsedButton: HTMLElement | undefined;

  override GetFocusElement(): HTMLElement {
    return this.#tabStop ?? this.element;
  }

  override refresh(): void {
    super.refresh();
    this.#updateTabStops();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element, ended: signal } = this;
    element.classList.add('kx-toolbar', 'kx-component');
    element.role = 'toolbar';
    const moveTabStop = ({ target }: Event) => {
      const button = this.#buttonAt(target);
      if (!button || !canBeUsed(button)) return;
      this.#lastUsedButton = button;
      this.#updateTabStops();
    };
    element.addEventListener('focusin', moveTabStop, { signal });
    element.addEventListener('focusout', () => this.#updateTabStops(), { signal });
    // Safari doesn't focus buttons when they're pressed.
    element.addEventListener('click', moveTabStop, { signal });
    element.addEventListener('keydown', (event) => this.#handleKey(event), { signal });
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#updateTabStops();
    // The toolbar isn't notified when buttons are added, removed or disabled.
    const observer = new MutationObserver(() => this.#updateTabStops());
    const attributeFilter = ['class', 'hidden'];
    observer.observe(this.element, { childList: true, subtree: true, attributes: true, attributeFilter });
    this.resources.addEventListener('abort', () => observer.disconnect());
    const findControl = (button: HTMLElement) => (canBeUsed(button) ? this.#tabbableOf(button) : undefined);
    keepFocusInside(this.element, () => this.#buttons, findControl, this.resources);
  }

  get #buttons(): readonly HTMLElement[] {
    return [...this.element.querySelectorAll<HTMLElement>('.kx-button')];
  }

  #buttonAt(target: EventTarget | null): HTMLElement | undefined {
    const button = target instanceof Element ? target.closest<HTMLElement>('.kx-button') : null;
    return button && this.element.contains(button) ? button : undefined;
  }

  /** Returns the element that the Tab key can focus for a button. In a group of radio buttons, it's the checked one. */
  #tabbableOf(button: HTMLElement): HTMLElement {
    const focusElement = focusElementOf(button);
    if (!isRadio(focusElement) || focusElement.checked || !focusElement.name) return focusElement;
    const others = this.#buttons.filter(canBeUsed).map(focusElementOf);
    return others.find((other) => isRadio(other) && other.checked && other.name === focusElement.name) ?? focusElement;
  }

  get #tabStop(): HTMLElement | undefined {
    const usable = this.#buttons.filter(canBeUsed);
    const stop = usable.find((button) => button === this.#lastUsedButton) ?? usable[0];
    return stop && this.#tabbableOf(stop);
  }

  #updateTabStops(): void {
    const elements = this.#buttons.map(focusElementOf);
    // The focused button must be the tab stop. Otherwise the Tab key would move from an unchecked radio button to the
    // checked one, instead of leaving the toolbar.
    const stop = elements.find((element) => element === document.activeElement) ?? this.#tabStop;
    for (const element of elements) element.tabIndex = element === stop ? 0 : -1;
  }

  #handleKey(event: KeyboardEvent): void {
    const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
    const button = this.#buttonAt(event.target);
    if (!button || altKey || ctrlKey || metaKey || shiftKey) return;
    const forward = this._GetReadingDirection() === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    const isHorizontal = key === 'ArrowLeft' || key === 'ArrowRight';
    const isVertical = key === 'ArrowUp' || key === 'ArrowDown';
    if (!isHorizontal && !(isVertical && isRadio(focusElementOf(button)))) return;
    event.preventDefault();
    const usable = this.#buttons.filter(canBeUsed);
    const step = key === forward || key === 'ArrowDown' ? 1 : -1;
    const next = usable.at((usable.indexOf(button) + step) % usable.length);
    if (next && next !== button) focusElementOf(next).focus();
  }
}

defineWidget(toolbar, Toolbar);
