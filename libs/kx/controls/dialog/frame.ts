/*
 * Builds the boxes inside a dialog and moves the application's nodes into them. `fill` must run
 * once before the title is used, because it finds or creates the title element. It also remembers
 * the nodes in their original order, so that `dissolve` can put them back. The title and the close
 * button can change at any time in between.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import '../button/button2.tsx';

const closeButtonClass = 'kx-dialog-header-close-wrapper';

/** Classes of the parts that applications can look up. */
const partClasses = ['kx-dialog-header', 'kx-dialog-footer', 'kx-dialog-content', closeButtonClass] as const;

function makeBox(className: string, ...children: readonly Node[]): HTMLElement {
  const box = document.createElement('div');
  box.className = className;
  box.append(...children);
  return box;
}

const isElement = (node: Node): node is HTMLElement => node instanceof HTMLElement;

/** Distributes the content of a dialog to header, body and footer, and adds a title and a close button. */
export class DialogFrame {
  /**
   * The container's initializer uses the header and the content, so they must be created before
   * it. The footer stays detached until `fill` finds something for it.
   */
  readonly header = makeBox('kx-dialog-header');
  readonly content = makeBox('kx-dialog-content');
  readonly footer = makeBox('kx-dialog-footer-container');
  readonly container = makeBox('kx-dialog-container', this.header, this.content);
  #nodes: readonly Node[] = [];
  #title: HTMLElement | null = null;
  #hasOwnHeader = false;
  #closeButton: HTMLElement | undefined;

  /** Moves the content into the frame. `getPart` returns "header" or "footer". Everything else goes into the body. */
  fill(nodes: readonly Node[], getPart: (node: Node) => string): void {
    this.#nodes = nodes;
    const body = makeBox('kx-dialog-body-wrapper');
    this.content.append(body);
    for (const node of nodes) {
      const part = getPart(node);
      if (part === 'header') {
        this.header.append(node);
      } else {
        const isFooter = part === 'footer';
        (isFooter ? this.footer : body).append(node);
        // Text nodes are moved too, but they can't carry a class.
        if (isElement(node)) node.classList.add(isFooter ? 'kx-dialog-footer' : 'kx-dialog-body');
      }
    }
    if (this.footer.hasChildNodes()) this.container.append(this.footer);
    // Must be checked before the default title is added, because that would make every header look
    // like the application's own.
    this.#hasOwnHeader = this.header.hasChildNodes();
    if (!this.#hasOwnHeader) this.header.append(makeTitle());
    this.#title = this.header.querySelector<HTMLElement>('.kx-dialog-title');
    // An id that the application has set is kept, so its own references to the title still work.
    if (this.#title) this.#title.id ||= getUniqueId();
  }

  get titleId(): string | undefined {
    return this.#title?.id;
  }

  get closeButton(): HTMLElement | undefined {
    return this.#closeButton;
  }

  /** An application's own header keeps its title if `text` is empty. */
  showTitle(text: string | null | undefined): void {
    // A generated title is emptied if there's no text, so that an old one doesn't remain.
    if (this.#title && (text || !this.#hasOwnHeader)) this.#title.textContent = text ?? '';
  }

  /** Makes long content focusable if it contains no tab stop, so that the arrow keys can scroll it. */
  updateTabStop(): void {
    const { content } = this;
    // Removes the result of an earlier call, so that content that fits by now stops being a tab
    // stop.
    content.removeAttribute('tabindex');
    // For example, plain text 900 pixels high in a box of 400 becomes focusable. With a link
    // inside it doesn't, because the link is a tab stop.
    if (content.scrollHeight > content.clientHeight && !FocusUtils.getFirstTabStop(content)) content.tabIndex = 0;
  }

  showCloseButton(label: string, close: (event: Event) => void): void {
    // The button is built anew for a changed label, so the old one must go first.
    this.removeCloseButton();
    const button = document.createElement('kx-button');
    button.className = closeButtonClass;
    button.dataset.kxBindingProvider = 'none';
    button.setAttribute('display', 'icons');
    button.setAttribute('chroming', 'half');
    const text = document.createElement('span');
    text.textContent = label;
    const icon = document.createElement('span');
    icon.className = 'kx-fwk-icon kx-fwk-icon-cross vkm-icon';
    icon.slot = 'startIcon';
    icon.ariaHidden = 'true';
    icon.textContent = 'close';
    button.append(text, icon);
    button.addEventListener('click', (event) => {
      event.preventDefault();
      // Listeners on the dialog or further out don't see this click. They learn of it only through
      // `close`.
      event.stopImmediatePropagation();
      close(event);
    });
    this.header.append(button);
    this.header.classList.add('kx-dialog-header-close');
    this.#closeButton = button;
  }

  removeCloseButton(): void {
    this.#closeButton?.remove();
    this.#closeButton = undefined;
    this.header.classList.remove('kx-dialog-header-close');
  }

  /** Moves the content back to its original place. */
  dissolve(): void {
    for (const node of this.#nodes) if (isElement(node)) node.classList.remove('kx-dialog-body', 'kx-dialog-footer');
    // Puts the nodes where the container was, in their original order. The boxes and a generated
    // title disappear with the container.
    this.container.replaceWith(...this.#nodes);
  }

  findPart(subId: string): Element | null {
    if (subId === 'kx-dialog-header') return this.header;
    if (subId === 'kx-dialog-content') return this.content;
    // Returns the first matching element of the application, not the wrapper around it. If the
    // body holds only text, the result is null.
    if (subId === 'kx-dialog-body') return this.content.querySelector('.kx-dialog-body');
    if (subId === 'kx-dialog-footer') return this.footer.querySelector('.kx-dialog-footer');
    return subId === closeButtonClass ? (this.#closeButton ?? null) : null;
  }

  /**
   * Looks at the element's own classes only. A node deeper inside a part gives undefined.
   */
  nameOf({ classList }: Element): string | undefined {
    return partClasses.find((name) => classList.contains(name));
  }
}

function makeTitle(): HTMLElement {
  const title = document.createElement('h1');
  title.className = 'kx-dialog-title';
  return title;
}
