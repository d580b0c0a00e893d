/*
 * Shows a drawer above the page and takes it through opening and closing. The opened property sets
 * the target of the mover, which calls back to render the content and open a layer, or to close
 * the layer and empty the root. Escape, a swipe, the layer and events outside the drawer can ask
 * for closing; these requests go through one method, which lets kxBeforeClose object and then only
 * reports the change. The drawer itself closes when the property comes back as false.
 */
import { type AriaRole, Component, createRef } from 'preact';
import { isForInputMethod } from 'vdom-components/utils';
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean, oneOf } from '../../elements/property.ts';
import { getFocusableElementsInNode } from '../../kernel/dom/keyboardFocus.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import type { DismissalEvent } from '../../popup/dismissalEvent.ts';
import { closingDirection } from '../../popup/drawers/closeByUser.ts';
import { nextTabStop } from '../../popup/element/tabStops.ts';
import { getOpenPopupLayer } from '../../popup/layers.ts';
import { defineComponent, type PropsOf } from '../../vdom/defineComponent.ts';
import { Root } from '../../vdom/root.ts';
import { attachGestures, detachGestures } from '../../widget/gestures/elementGestures.ts';
import { edges } from './constants.ts';
import { DrawerLayer } from './layer.ts';
import { DrawerMover } from './mover.ts';
import './drawers.css';

const drawerPopup = element(
  'kx-drawer-popup',
  {
    opened: boolean.or(false).writeback(),
    edge: oneOf(...edges).or('start'),
    modality: oneOf('modal', 'modeless').or('modal'),
    /** With "focus-loss", the drawer closes when the user clicks or focuses something else. */
    autoDismiss: oneOf('focus-loss', 'none').or('focus-loss'),
  },
  {
    events: { kxBeforeClose: { cancelable: true } },
    slots: [''],
    extension: { _OBSERVED_GLOBAL_PROPS: ['role', 'aria-label', 'aria-labelledby'] },
  },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-drawer-popup': ElementOf<typeof drawerPopup>;
  }
}

interface Props extends PropsOf<typeof drawerPopup> {
  readonly role?: AriaRole;
  readonly 'aria-label'?: string;
  readonly 'aria-labelledby'?: string;
}

interface State {
  /** True while the drawer is visible, including its closing animation. */
  readonly isShown: boolean;
}

/** A drawer that opens at an edge of the window, above the page. */
export class DrawerPopup extends Component<Props, State> {
  override state: State = { isShown: false };
  readonly #root = createRef<HTMLElement>();
  /**
   * Must stay below #root, which #makeMover reads while the fields are still being initialized.
   */
  readonly #mover = this.#makeMover();
  /**
   * Set from the opening until the layer has closed; undefined for a closed drawer.
   */
  #layer: DrawerLayer | undefined;
  #swipeListening: AbortController | undefined;

  override componentDidMount(): void {
    this.#updateMover();
  }

  override componentDidUpdate({ modality: previousModality }: Props): void {
    const { modality = 'modal' } = this.props;
    // Without a layer there is nothing to change: the next opening reads the modality from the
    // properties.
    if (modality !== previousModality) this.#layer?.setModality(modality);
    this.#updateMover();
  }

  override componentWillUnmount(): void {
    this.#mover.end();
    this.#layer?.abandon();
  }

  override render() {
    const { edge = 'start', children, role = 'dialog' } = this.props;
    const { 'aria-label': ariaLabel, 'aria-labelledby': labelledBy } = this.props;
    // The root is rendered for a closed drawer too, without children, so that the mover still has
    // an element.
    if (!this.state.isShown) return <Root ref={this.#root} class="kx-drawer-popup" />;
    // A given aria-label wins. The translated default is used only if there is no aria-labelledby
    // either, since it would otherwise compete with that label.
    const names = {
      role,
      'aria-label': ariaLabel ?? (labelledBy ? undefined : Translations.getTranslatedString('kx-kxDrawer.name')),
      'aria-labelledby': labelledBy,
    };
    return (
      <Root
        ref={this.#root}
        class={`kx-drawer-popup kx-drawer kx-drawer-overlay kx-drawer-${edge}`}
        tabIndex={-1}
        {...names}
        onKeyDown={this.#handleKey}
      >
        <div class="kx-drawer-full-height">{children}</div>
      </Root>
    );
  }

  #updateMover(): void {
    this.#mover.setMode(this.props.opened ? 'open' : undefined);
  }

  #makeMover(): DrawerMover<'open'> {
    const root = this.#root;
    return new DrawerMover<'open'>({
      // A getter, because the mover is created before the first render, when the reference is
      // still empty.
      get element() {
        return root.current;
      },
      open: async () => {
        // The layer needs the drawer with its content and classes, so the render must be finished
        // first. The component may be gone by then, hence the check of the reference.
        await this.#render(true);
        if (root.current) await this.#openLayer(root.current);
      },
      close: async () => {
        // Swipes are cut off first, so that none asks for closing again during the animation. The
        // content is removed only after the layer has closed, as it must stay visible until then.
        this.#swipeListening?.abort();
        if (root.current) detachGestures(root.current);
        await this.#layer?.close();
        this.#layer = undefined;
        await this.#render(false);
      },
    });
  }

  #render(isShown: boolean): Promise<void> {
    // Resolves when the new state has been rendered, not when it is set.
    return new Promise((resolve) => this.setState({ isShown }, resolve));
  }

  async #openLayer(drawer: HTMLElement): Promise<void> {
    // Both are read once per opening. Of the two, only a later change of the modality is passed on
    // to the open layer.
    const { edge = 'start', modality = 'modal' } = this.props;
    const requestClose = () => void this.#requestClose();
    this.#layer = new DrawerLayer(drawer, {
      edge,
      modality,
      layerSelectors: 'kx-drawer-layer',
      autoDismiss: (event) => this.#handleOutside(event),
      requestClose,
      handleLost: () => this.#mover.recover(),
    });
    attachGestures(drawer, { swipe: closingDirection(edge, getReadingDirection() === 'rtl') });
    // A new controller for each opening, since an aborted one can't be used again.
    this.#swipeListening = new AbortController();
    drawer.addEventListener('swipe', requestClose, { signal: this.#swipeListening.signal });
    await this.#layer.open();
  }

  async #requestClose(): Promise<void> {
    try {
      // Rejects if a listener prevents the closing; the opened property then keeps its value.
      await this.props.onKxBeforeClose?.({});
    } catch {
      return;
    }
    this.props.onOpenedChanged?.(false);
  }

  /**
   * Handles focus and presses that the layer reports. Those inside the drawer's layer or a later
   * sibling of it are ignored, as are all of them with autoDismiss "none".
   */
  #handleOutside({ target, type, relatedTarget }: DismissalEvent): void {
    const { current: drawer } = this.#root;
    const layer = drawer && getOpenPopupLayer(drawer);
    if (!layer || !(target instanceof Element) || this.props.autoDismiss === 'none') return;
    // Popups that were opened from the drawer are in its layer, or in later ones.
    for (let each: Element | null = layer; each; each = each.nextElementSibling) if (each.contains(target)) return;
    // A modal drawer takes a strayed focus back, while a press outside asks it to close. A
    // modeless drawer asks to close in both cases.
    if (type === 'focus' && this.props.modality !== 'modeless') this.#keepFocus(drawer, relatedTarget);
    else void this.#requestClose();
  }

  /**
   * Wraps the focus around, judging the direction by the element that lost it. With the stops A, B
   * and C, leaving A leads to C, and leaving C leads to A. Without stops the drawer itself gets
   * the focus.
   */
  #keepFocus(drawer: HTMLElement, blurred: EventTarget | null | undefined): void {
    const stops = getFocusableElementsInNode(drawer);
    const next = blurred === stops[0] ? stops.at(-1) : stops[0];
    (next ?? drawer).focus();
  }

  readonly #handleKey = (event: KeyboardEvent): void => {
    const { current: drawer } = this.#root;
    // A key that was already handled inside the drawer is left alone, so that one Escape doesn't
    // also close the drawer around a nested control.
    if (!drawer || event.defaultPrevented || isForInputMethod(event)) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      // Keeps the same Escape from reaching handlers further out, which could close something else
      // too.
      event.stopPropagation();
      void this.#requestClose();
    } else if (event.key === 'Tab' && this.props.modality !== 'modeless') {
      const stops = getFocusableElementsInNode(drawer);
      const { activeElement } = document;
      // "popup" stands for the drawer element, which can hold the focus but isn't a tab stop. The
      // result is undefined if the focus is on neither.
      const active = activeElement === drawer ? 'popup' : stops.find((stop) => stop === activeElement);
      const next = stops.length === 0 ? 'popup' : nextTabStop(stops, active, event.shiftKey);
      // Without a target the event isn't prevented, so the browser moves the focus itself.
      if (!next) return;
      event.preventDefault();
      (next === 'popup' ? drawer : next).focus();
    }
  };
}

defineComponent(drawerPopup, DrawerPopup);
