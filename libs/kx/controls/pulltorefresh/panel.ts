import { transitionEnd } from '../../kernel/animation/transitionEnd.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import '../progress/progressCircle.tsx';

const initialIcon = 'kx-pulltorefresh-icon-initial';

export interface PanelTexts {
  readonly primaryText?: string | undefined;
  /** Shown only if there is a primary text. */
  readonly secondaryText?: string | undefined;
}

function makeBox(className: string, content?: string | Node): HTMLElement {
  const box = document.createElement('div');
  box.className = className;
  if (content !== undefined) box.append(content);
  return box;
}

/** The panel that appears above the content when the user pulls it down. */
export class PullPanel {
  readonly element = makeBox('kx-pulltorefresh-content');
  readonly #circle: HTMLElementTagNameMap['kx-progress-circle'] | undefined;
  readonly #icon: HTMLElement;

  constructor({ primaryText, secondaryText }: PanelTexts) {
    const { element: panel } = this;
    const { loadingIcon } = ThemeUtils.parseJSONFromFontFamily('kx-refresher-option-defaults') ?? {};
    if (loadingIcon === 'progresscircle') {
      const circle = document.createElement('kx-progress-circle');
      circle.className = 'kx-pulltorefresh-icon';
      circle.dataset.kxBindingProvider = 'none';
      circle.setAttribute('value', '0');
      circle.setAttribute('size', 'sm');
      this.#circle = circle;
      this.#icon = circle;
    } else {
      this.#icon = makeBox(`kx-icon kx-pulltorefresh-icon ${initialIcon}`);
    }
    panel.ariaHidden = 'true';
    panel.append(makeBox('kx-pulltorefresh-icon-container', this.#icon));
    if (!primaryText) return;
    panel.append(makeBox('kx-pulltorefresh-primary-text', primaryText));
    if (secondaryText) panel.append(makeBox('kx-pulltorefresh-secondary-text', secondaryText));
  }

  /** Height of the panel when all its content is visible. */
  get openHeight(): number {
    return [...this.element.children].reduce((sum, { clientHeight }) => sum + clientHeight, 0);
  }

  /** Follows the finger. `share` is the pulled distance, as a share of the distance that is needed for a refresh. */
  pullTo(height: number, share: number): void {
    this.element.style.height = `${height}px`;
    if (this.#circle) this.#circle.value = Math.round(100 * Math.min(share, 1));
  }

  showLoading(isLoading: boolean): void {
    if (this.#circle) this.#circle.value = isLoading ? -1 : 0;
    this.#icon.classList.toggle('kx-pulltorefresh-icon-full', isLoading);
    if (!this.#circle) this.#icon.classList.toggle(initialIcon, !isLoading);
  }

  async animateHeightTo(height: number): Promise<void> {
    const { element } = this;
    // Reading the height also makes the browser apply the start position of the transition.
    if (element.offsetHeight === height) return;
    element.classList.add('kx-pulltorefresh-transition');
    element.style.height = `${height}px`;
    await transitionEnd(element);
    element.classList.remove('kx-pulltorefresh-transition');
  }
}
