import type { DOMUtil } from './domUtil.ts';
import { returnFocus } from './returnFocus.ts';

/** Milliseconds that a banner is shown, and that its closing animation in the style sheet takes. */
const times = { shown: 6000, leaving: 200 };

export interface BannerAction {
  readonly label: string;
  readonly handler: () => void;
  readonly type?: 'filled';
}

export interface BannerOptions {
  readonly icon?: string;
  readonly text: string;
  readonly description?: string;
  /** Label of the close button. */
  readonly closeText: string;
  readonly actions?: readonly BannerAction[];
  /** Whether the banner closes automatically. */
  readonly autoClose?: boolean;
  /** Called when the banner closes, before the focus returns to where it was. */
  readonly onClose?: () => void;
}

/** A notice or a question in front of the conversation. After closing, it can be shown again. */
export class Banner {
  readonly element: HTMLElement;
  readonly #util: DOMUtil;
  readonly #banner: HTMLElement;
  readonly #closesItself: boolean;
  readonly #onClose: () => void;
  /** Had the focus before the banner was shown. */
  #previousFocus: Element | null = null;
  #stopTimer = () => {};

  constructor(util: DOMUtil, options: BannerOptions) {
    const { icon, text, description, closeText, actions = [], autoClose = false, onClose = () => {} } = options;
    this.#util = util;
    this.#onClose = onClose;
    this.element = util.createDiv(['dialog-wrapper']);
    this.#banner = util.createDiv(['prompt-banner']);
    this.element.append(util.createDiv(['prompt-banner-background']), this.#banner);

    const main = util.createDiv(['prompt-banner-main-content', 'flex']);
    if (icon) {
      const wrapper = util.createDiv(['prompt-banner-icon']);
      wrapper.append(util.createImageIcon({ icon }));
      main.append(wrapper);
    }
    const content = util.createDiv(['prompt-banner-content']);
    const title = util.createDiv(['prompt-banner-text'], text);
    title.role = 'alert';
    content.append(title);
    if (description) content.append(util.createDiv(['prompt-banner-description'], description));
    main.append(content);
    this.#banner.append(main);
    if (actions.length > 0) this.#banner.append(this.#createActions(actions));

    const close = util.createIconButton({
      css: ['prompt-banner-close-button'],
      icon: util.getIcon('close'),
      iconCss: ['prompt-banner-close-button-icon'],
      title: closeText,
    });
    close.addEventListener('click', () => this.close());
    this.#banner.append(close);
    this.#closesItself = autoClose;
  }

  show(container: Element): void {
    this.#stopTimer();
    this.#util.removeCSSClass(this.#banner, 'prompt-banner-out');
    if (!this.element.contains(document.activeElement)) this.#previousFocus = document.activeElement;
    container.append(this.element);
    if (this.#closesItself) this.#stopTimer = this.#util.after(times.shown, () => this.close());
  }

  close(): void {
    this.#stopTimer();
    this.#util.addCSSClass(this.#banner, 'prompt-banner-out');
    this.#onClose();
    returnFocus(this.element, this.#previousFocus);
    this.#stopTimer = this.#util.after(times.leaving, () => {
      // The user may have pressed the banner again while it was closing.
      returnFocus(this.element, this.#previousFocus);
      this.element.remove();
    });
  }

  #createActions(actions: readonly BannerAction[]): HTMLElement {
    const wrapper = this.#util.createDiv(['action-wrapper', 'flex']);
    for (const { label, handler, type } of actions) {
      const button = this.#util.createButton(['popup-action', ...(type ? [type] : [])]);
      button.textContent = label;
      button.addEventListener('click', handler);
      wrapper.append(button);
    }
    return wrapper;
  }
}
