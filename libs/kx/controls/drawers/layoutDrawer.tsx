/*
 * Renders one drawer of a layout and moves it between closed, in the page's flow and in a layer
 * above the page. Mounting and updating pass the `mode` prop to the mover, which calls the `open`
 * and `close` steps one after the other. These set `shownMode` and run the animation, so the prop
 * is what the parent wants and the state is what the page shows. The drawer therefore stays
 * rendered until it has finished closing. A mode change is a close followed by an open, and
 * `#modeChange` carries the focused element across.
 */
import { type AriaRole, Component, type ComponentChildren, createRef } from 'preact';
import { isForInputMethod } from 'vdom-components/utils';
import { collapse, expand } from '../../kernel/animation/animationUtils.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { subtreeHidden, subtreeShown } from '../../widget/subtrees.ts';
import type { DrawerEdge, DrawerMode } from './constants.ts';
import { focusDrawer, rememberFocus } from './focus.ts';
import { DrawerLayer } from './layer.ts';
import { DrawerMover } from './mover.ts';

interface LayoutDrawerProps {
  readonly edge: DrawerEdge;
  /** How to display the drawer. Undefined if it should be closed. */
  readonly mode: DrawerMode | undefined;
  readonly role: AriaRole | undefined;
  /** Returns the area that overlay drawers cover. */
  readonly getArea: () => DOMRect | undefined;
  readonly onCloseRequest: (edge: DrawerEdge) => void;
  readonly children?: ComponentChildren;
}

interface State {
  /** The current display mode while the drawer is in the page, including its closing animation. */
  readonly shownMode?: DrawerMode | undefined;
}

const modeClasses = {
  reflow: 'kx-drawer-reflow',
  overlay: 'kx-drawer-overlay',
  'full-overlay': 'kx-drawer-overlay kx-drawer-full-overlay',
};

/** A single drawer of a layout. */
export class LayoutDrawer extends Component<LayoutDrawerProps, State> {
  override state: State = {};
  readonly #wrapper = createRef<HTMLDivElement>();
  readonly #drawer = createRef<HTMLDivElement>();
  /**
   * Must come after `#wrapper`, which `#makeMover` reads while the fields are being initialized.
   */
  readonly #mover = this.#makeMover();
  #layer: DrawerLayer | undefined;
  /** Moves the focus back to the element that had it before the drawer opened. */
  #restoreFocus: (() => void) | undefined;
  /** Defined while an open drawer changes its display mode. Contains the focused element, if it's in the drawer. */
  #modeChange: { readonly focused: Element | null } | undefined;

  override componentDidMount(): void {
    this.#mover.setMode(this.props.mode);
  }

  /**
   * Also runs after the `setState` calls in `#render`. During an animation the mover only stores
   * the mode, so this starts no second one.
   */
  override componentDidUpdate(): void {
    this.#mover.setMode(this.props.mode);
  }

  override componentWillUnmount(): void {
    this.#mover.end();
    this.#layer?.abandon();
  }

  override render() {
    const { edge, role, children } = this.props;
    const { shownMode } = this.state;
    if (!shownMode) return null;
    const isOverlay = shownMode !== 'reflow';
    const defaultRole = isOverlay ? 'dialog' : undefined;
    const attributes = {
      role: role ?? defaultRole,
      'aria-label': isOverlay ? Translations.getTranslatedString('kx-kxDrawer.name') : undefined,
      tabIndex: isOverlay ? -1 : undefined,
      onKeyDown: this.#handleKey,
    } as const;
    return (
      <div ref={this.#wrapper} class={`kx-drawer-wrapper kx-drawer-wrapper-${edge}`}>
        <div ref={this.#drawer} class={`kx-drawer kx-drawer-${edge} ${modeClasses[shownMode]}`} {...attributes}>
          {children}
        </div>
      </div>
    );
  }

  #makeMover(): DrawerMover<DrawerMode> {
    const wrapper = this.#wrapper;
    return new DrawerMover<DrawerMode>({
      // A getter, because the wrapper comes and goes with `shownMode`. It's null when a closed
      // drawer starts to open.
      get element() {
        return wrapper.current;
      },
      open: async (mode) => {
        // A mode change keeps the element remembered at the first opening, so that closing the
        // drawer later still returns the focus there.
        if (!this.#modeChange) this.#restoreFocus = rememberFocus();
        await this.#render(mode);
        await (mode === 'reflow' ? this.#expandInLayout() : this.#openLayer());
      },
      close: async (mode) => {
        // Read before the animation, because hiding the drawer takes the focus away from its
        // content.
        const { activeElement } = document;
        const focused = this.#drawer.current?.contains(activeElement) ? activeElement : null;
        this.#modeChange = this.props.mode ? { focused } : undefined;
        await (mode === 'reflow' ? this.#collapseInLayout() : this.#layer?.close());
        // Checks the prop again, since it may have changed during the animation. If a mode is
        // wanted now, the content stays rendered and the mover opens it next.
        if (this.props.mode) return;
        this.#modeChange = undefined;
        await this.#render(undefined);
      },
    });
  }

  #render(shownMode: DrawerMode | undefined): Promise<void> {
    // The callback runs after the new state is in the DOM, so the next step can rely on the refs.
    return new Promise((resolve) => this.setState({ shownMode }, resolve));
  }

  async #openLayer(): Promise<void> {
    const { current: drawer } = this.#drawer;
    if (!drawer) return;
    const { edge, onCloseRequest } = this.props;
    this.#layer = new DrawerLayer(drawer, {
      edge,
      layerSelectors: 'kx-drawer-layout-layer',
      takeFocus: () => this.#takeFocus(drawer),
      restoreFocus: () => this.#restoreFocus?.(),
      place: () => this.#coverArea(drawer),
      requestClose: () => onCloseRequest(edge),
      handleLost: () => this.#mover.recover(),
    });
    await this.#layer.open();
  }

  /**
   * Passes the distances between the area and the window's edges to the CSS. In a window 1000
   * pixels wide, an area from 200 to 900 gives start 200 and end 100, or the reverse in
   * right-to-left pages. An area that extends beyond the window gives 0, not a negative inset.
   */
  #coverArea(drawer: HTMLElement): void {
    const area = this.props.getArea();
    if (!area) return;
    const { clientWidth, clientHeight } = document.documentElement;
    const [left, right] = [area.left, clientWidth - area.right];
    const isRtl = getReadingDirection() === 'rtl';
    const insets = {
      start: isRtl ? right : left,
      end: isRtl ? left : right,
      top: area.top,
      bottom: clientHeight - area.bottom,
    };
    for (const [side, inset] of Object.entries(insets)) {
      drawer.style.setProperty(`--kx-drawer-area-${side}`, `${Math.max(0, inset)}px`);
    }
  }

  get #direction() {
    return { direction: this.props.edge === 'bottom' ? 'height' : 'width' };
  }

  async #expandInLayout(): Promise<void> {
    const [wrapper, drawer] = [this.#wrapper.current, this.#drawer.current];
    if (!wrapper || !drawer) return;
    // The drawer may have been hidden when it closed as an overlay.
    drawer.hidden = false;
    drawer.ariaHidden = null;
    subtreeShown(drawer);
    await expand(wrapper, this.#direction);
    // A drawer that newly opens in the layout doesn't take the focus; only a mode change puts it
    // back.
    if (this.#modeChange) this.#takeFocus(drawer);
  }

  /** A drawer that only changes its display mode leaves the focus where the user is. */
  #takeFocus(drawer: HTMLElement): void {
    // Undefined means a normal opening, so the drawer takes the focus. Null means that the focus
    // was outside during a mode change, and it stays there.
    const { focused } = this.#modeChange ?? {};
    this.#modeChange = undefined;
    if (focused === undefined) focusDrawer(drawer);
    else if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }

  async #collapseInLayout(): Promise<void> {
    const [wrapper, drawer] = [this.#wrapper.current, this.#drawer.current];
    if (!wrapper || !drawer) return;
    const hadFocus = drawer.contains(document.activeElement);
    await collapse(wrapper, this.#direction);
    drawer.hidden = true;
    subtreeHidden(drawer);
    if (hadFocus) this.#restoreFocus?.();
  }

  readonly #handleKey = (event: KeyboardEvent): void => {
    // A popup inside the drawer can keep Escape for itself by preventing the default. An input
    // method also uses the key, to cancel its text.
    if (event.key !== 'Escape' || event.defaultPrevented || isForInputMethod(event)) return;
    event.preventDefault();
    event.stopPropagation();
    this.props.onCloseRequest(this.props.edge);
  };
}
