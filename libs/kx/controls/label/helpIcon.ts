import { getUniqueId } from '../../elements/uniqueId.ts';
import { Context } from '../../kernel/busy/context.ts';
import { isTouchSupported, PRESS_HOLD_THRESHOLD, recentTouchStart } from '../../kernel/dom/recentInput.ts';
import { Popup } from '../../popup/element/popup.ts';
import { eatEvent } from '../../popup/eventSink.ts';
import { createWidget } from '../../widget/elementWidgets.ts';
import { attachGestures, detachGestures } from '../../widget/gestures/elementGestures.ts';
import { checkSource } from './checkSource.ts';

export interface Help {
  readonly definition?: string | null;
  /** URL of a page with more information. */
  readonly source?: string | null;
}

/** Time that the mouse can take to move between the icon and its popup, in milliseconds. */
const closeDelay = 200;

/** An icon that shows help for a field to mouse, keyboard and touch users, and can link to a help page. */
export class HelpIcon {
  readonly element = document.createElement('span');
  readonly #anchor = document.createElement('a');
  readonly #ended = new AbortController();
  #popup: Popup | undefined;
  #cancelClosing: (() => void) | undefined;
  /** Blocks the link while a long press shows the help. Otherwise, lifting the finger would follow the link. */
  #linkBlock: AbortController | undefined;

  constructor(
    id: string,
    private readonly text: string,
    source: string | null | undefined,
    /** The label, which contains the popup. */
    private readonly root: HTMLElement,
  ) {
    const anchor = this.#anchor;
    this.element.id = id;
    this.element.className = 'kx-label-help';
    anchor.tabIndex = 0;
    anchor.target = '_blank';
    anchor.rel = 'noopener';
    anchor.className =
      'vkm-icon kx-label-help-icon-anchor kx-label-help-icon kx-component-icon kx-clickable-icon-nocontext';
    anchor.ariaLabel = text;
    if (source) {
      checkSource(source);
      anchor.href = source;
    } else {
      anchor.role = 'img';
    }
    this.element.append(anchor);
    this.#listen(!source);
  }

  remove(): void {
    this.#ended.abort();
    detachGestures(this.element);
    this.#linkBlock?.abort();
    this.#cancelClosing?.();
    this.#popup?.destroy();
    this.#popup?.element.remove();
    this.element.remove();
  }

  #listen(opensOnTap: boolean): void {
    const { signal } = this.#ended;
    const on = (type: string, listener: () => void) => this.element.addEventListener(type, listener, { signal });
    on('mouseleave', () => this.#closeSoon());
    if (!isTouchSupported()) {
      for (const type of ['focusin', 'mouseenter']) on(type, () => this.#open());
      return;
    }
    // A touch also triggers these events, but only a tap or a long press may open the help.
    for (const type of ['focusin', 'mouseenter']) on(type, () => this.#open(!recentTouchStart()));
    attachGestures(this.element, { press: PRESS_HOLD_THRESHOLD, tap: opensOnTap });
    on('tap', () => this.#open());
    on('press', () => {
      if (!this.#popup?.isOpen()) this.#blockLink();
      this.#open();
    });
    this.#anchor.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
  }

  #open(isWanted = true): void {
    this.#cancelClosing?.();
    if (!isWanted || this.#popup?.isOpen()) return;
    this.#popup ??= this.#createPopup();
    this.#popup.open(this.#anchor);
  }

  #createPopup(): Popup {
    const content = document.createElement('div');
    content.className = 'kx-label-help-popup-container';
    content.textContent = this.text;
    // The icon already has this text as its accessible name.
    content.ariaHidden = 'true';
    const popup = document.createElement('div');
    popup.id = getUniqueId();
    popup.className = 'kx-label-help-popup';
    popup.append(content);
    this.root.append(popup);
    popup.addEventListener('mouseleave', () => this.#closeSoon());
    popup.addEventListener('mouseenter', () => this.#cancelClosing?.());
    return createWidget(Popup, popup, {
      position: { my: 'start bottom', at: 'end top', collision: 'flipcenter', of: this.#anchor },
      modality: 'modeless',
      initialFocus: 'none',
      animation: { open: null, close: null },
      close: () => this.#linkBlock?.abort(),
    });
  }

  #blockLink(): void {
    this.#linkBlock?.abort();
    this.#linkBlock = new AbortController();
    this.root.addEventListener('click', eatEvent, { capture: true, signal: this.#linkBlock.signal });
  }

  #closeSoon(): void {
    if (!this.#popup || this.#cancelClosing) return;
    const description = "The kx-label is closing the help popup.'";
    const endBusyState = Context.getContext(this.root).getBusyContext().addBusyState({ description });
    const timer = setTimeout(() => {
      this.#popup?.close();
      this.#cancelClosing?.();
    }, closeDelay);
    this.#cancelClosing = () => {
      this.#cancelClosing = undefined;
      clearTimeout(timer);
      endBusyState();
    };
  }
}
