/*
 * Renders content with drawers at three edges and works out for each whether it is open and in
 * which mode. The mode combines the drawer's own properties with a mode for the window width,
 * which is kept in state. A request to close only reports the change of the opened property; the
 * drawer closes when a render finds that property false.
 */
import { type AriaRole, Component, createRef } from 'preact';
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean, oneOf } from '../../elements/property.ts';
import { defineComponent, type PropsOf } from '../../vdom/defineComponent.ts';
import { Root } from '../../vdom/root.ts';
import type { DrawerEdge, DrawerMode } from './constants.ts';
import { LayoutDrawer } from './layoutDrawer.tsx';
import { getViewportMode, resolveMode } from './modes.ts';
import './drawers.css';

const opened = boolean.or(false).writeback();
/** "auto" depends on the width of the window. */
const display = oneOf('auto', 'reflow', 'overlay').or('auto');

const drawerLayout = element(
  'kx-drawer-layout',
  {
    startOpened: opened,
    endOpened: opened,
    bottomOpened: opened,
    startDisplay: display,
    endDisplay: display,
    bottomDisplay: display,
  },
  {
    events: { kxBeforeClose: { cancelable: true } },
    slots: ['', 'start', 'end', 'bottom'],
    extension: { _OBSERVED_GLOBAL_PROPS: ['role'] },
  },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-drawer-layout': ElementOf<typeof drawerLayout>;
  }
}

interface Props extends PropsOf<typeof drawerLayout> {
  /** Role of each drawer. */
  readonly role?: AriaRole;
}

interface State {
  readonly viewportResolvedDisplayMode: DrawerMode;
}

/** Content with drawers at its edges, which open beside the content or above it. */
export class DrawerLayout extends Component<Props, State> {
  /**
   * Measured before the first render, so that the drawers don't start in a mode for another window
   * width.
   */
  override state: State = { viewportResolvedDisplayMode: getViewportMode(window.innerWidth) };
  readonly #root = createRef<HTMLElement>();
  readonly #ended = new AbortController();

  override componentDidMount(): void {
    window.addEventListener('resize', this.#handleWindowResize, { signal: this.#ended.signal });
  }

  override componentWillUnmount(): void {
    this.#ended.abort();
  }

  /** Closes a drawer for the user, unless a listener of "kxBeforeClose" prevents it. */
  readonly selfClose = async (edge: DrawerEdge): Promise<void> => {
    try {
      // A rejection means that the closing was prevented, so the drawer stays open and no change
      // is reported.
      await this.props.onKxBeforeClose?.({ edge });
    } catch {
      return;
    }
    // Read after the wait, so that these are the current callbacks even if the component was
    // rendered again meanwhile.
    const { onStartOpenedChanged, onEndOpenedChanged, onBottomOpenedChanged } = this.props;
    const changes = { start: onStartOpenedChanged, end: onEndOpenedChanged, bottom: onBottomOpenedChanged };
    changes[edge]?.(false);
  };

  override render({ children }: Props) {
    return (
      <Root ref={this.#root} class="kx-drawer-layout">
        {this.#renderDrawer('start')}
        <div class="kx-drawer-layout-middle-section">
          <div class="kx-drawer-layout-main-content">{children}</div>
          {this.#renderDrawer('bottom')}
        </div>
        {this.#renderDrawer('end')}
      </Root>
    );
  }

  #renderDrawer(edge: DrawerEdge) {
    const { props } = this;
    const { viewportResolvedDisplayMode: viewport } = this.state;
    // An undefined mode means closed. The LayoutDrawer is rendered in that case too, so it stays
    // mounted and can react to the change.
    const mode = props[`${edge}Opened`] ? resolveMode(props[`${edge}Display`] ?? 'auto', viewport) : undefined;
    return (
      <LayoutDrawer
        key={edge}
        edge={edge}
        mode={mode}
        role={props.role}
        getArea={this.#getArea}
        onCloseRequest={this.selfClose}
      >
        {props[edge]}
      </LayoutDrawer>
    );
  }

  /**
   * Measures at the time of the call, and returns undefined while the root isn't mounted. As a
   * field it is the same function in each render.
   */
  readonly #getArea = (): DOMRect | undefined => this.#root.current?.getBoundingClientRect();

  readonly #handleWindowResize = (): void => {
    const mode = getViewportMode(window.innerWidth);
    // Resize events come in quick succession, but a render is needed only when the width crosses
    // into another mode.
    if (mode !== this.state.viewportResolvedDisplayMode) this.setState({ viewportResolvedDisplayMode: mode });
  };
}

defineComponent(drawerLayout, DrawerLayout);
