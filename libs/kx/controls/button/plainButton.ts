/*
 * Styles an existing element as a framework button and keeps it in step with its options. Creation
 * moves the element's own content into a text span; from then on `#update` computes classes,
 * disabled state, text and icons from the options and rebuilds the children. It runs on creation,
 * on `refresh` and after an option is set. `destroy` puts the original content back.
 */
import { BaseComponent } from '../../widget/baseComponent.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { type Chroming, classesOf } from './chroming.ts';
import './button.css';

export interface ButtonOptions extends BaseOptions {
  /** Replaces the element's content. */
  label?: string | null;
  /** CSS classes that show an icon in an empty element. */
  icons?: { readonly start?: string | null; readonly end?: string | null } | null;
  display?: 'all' | 'icons';
  chroming?: Chroming;
}

/** Gives a native button of the application the style and behavior of the framework's buttons. */
export class Button extends BaseComponent<ButtonOptions> {
  static override readonly widgetName: string = 'kxButton';
  static override readonly defaults: object = {
    disabled: false,
    label: null,
    icons: null,
    display: 'all',
    chroming: 'solid',
  };

  readonly #text = document.createElement('span');
  /**
   * Holds the nodes themselves, in order, so that `destroy` can return them even after a label has
   * replaced them in the span.
   */
  readonly #originalContent = [...this.element.childNodes];
  #classes: readonly string[] = [];

  override refresh(): void {
    super.refresh();
    this.#update();
  }

  override destroy(): void {
    super.destroy();
    this.element.replaceChildren(...this.#originalContent);
  }

  protected override _SaveAttributes(element: HTMLElement): void {
    this._SaveAllAttributes(element);
  }

  protected override _RestoreAttributes(): void {
    this._RestoreAllAttributes();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.#text.append(...this.#originalContent);
    this._focusable({ element: this.element, applyHighlight: true });
    this._AddActiveable({ element: this.element });
    this.#update();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // The base class goes first, because `#update` reads the options again instead of using
    // `value`.
    super._setOption(name, value, flags);
    this.#update();
  }

  #update(): void {
    const { element } = this;
    const isDisabled = this.option('disabled') === true;
    const label = this.option('label');
    const { start, end } = this.option('icons') ?? {};
    // Without an icon the text stays visible even for `icons`, so that the button isn't empty.
    const showsOnlyIcons = this.option('display') === 'icons' && Boolean(start || end);
    // Takes off the classes of the previous run. Otherwise a change from `solid` to `outlined`
    // would leave `vkm-button-second` beside `vkm-button-outline`.
    element.classList.remove(...this.#classes);
    this.#classes = classesOf(this.option('chroming') ?? 'solid', showsOnlyIcons).split(' ');
    element.classList.add(...this.#classes, isDisabled ? 'kx-disabled' : 'kx-enabled');
    element.classList.remove(isDisabled ? 'kx-enabled' : 'kx-disabled');
    // An element without a `disabled` property, such as a link, can only announce the state.
    if ('disabled' in element) element.disabled = isDisabled;
    else element.ariaDisabled = String(isDisabled);
    if (label !== null) this.#text.textContent = label;
    this.#text.className = `kx-button-text${showsOnlyIcons ? ' kx-helper-hidden-accessible' : ''}`;
    const icon = (side: string, classes: string | null | undefined) => {
      if (!classes) return [];
      const iconElement = document.createElement('span');
      iconElement.className = `kx-button-icon ${side} ${classes}`;
      return [iconElement];
    };
    element.replaceChildren(...icon('kx-start', start), this.#text, ...icon('kx-end', end));
  }
}
