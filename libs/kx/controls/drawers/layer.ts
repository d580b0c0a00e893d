import { slideIn, slideOut } from '../../kernel/animation/animationUtils.ts';
import { Deferred } from '../../kernel/deferred.ts';
import type { DismissalEvent } from '../../popup/dismissalEvent.ts';
import { LAYER_LEVEL } from '../../popup/popupOptions.ts';
import { PopupService } from '../../popup/service.ts';
import type { DrawerEdge } from './constants.ts';
import { focusDrawer, rememberFocus } from './focus.ts';

export interface DrawerLayerOptions {
  readonly edge: DrawerEdge;
  readonly layerSelectors: string;
  readonly modality?: string | undefined;
  /** Called whenever the page has moved below the drawer. */
  readonly place?: () => void;
  readonly autoDismiss?: ((event: DismissalEvent) => void) | undefined;
  /** The drawer should close, as the user would have it. */
  readonly leave: () => void;
  /** Called when the page has moved the drawer out of its layer, which is closed by then. */
  readonly lost: () => void;
}

const wayIn = { start: 'end', end: 'start', bottom: 'top' } as const;

/** The latest one of each drawer. */
const layers = new WeakMap<HTMLElement, DrawerLayer>();

/** A drawer that lies above the page. */
export class DrawerLayer {
  readonly #service = PopupService.getInstance();
  readonly #closed = new Deferred<void>();
  readonly #giveFocusBack = rememberFocus();
  #isAbandoned = false;
  /** The page has taken the drawer out of its layer. */
  #isLost = false;

  constructor(
    private readonly drawer: HTMLElement,
    private readonly options: DrawerLayerOptions,
  ) {}

  /** Called when the component that has rendered the drawer leaves the page. */
  abandon(): void {
    this.#isAbandoned = true;
  }

  /** Settles when the drawer is there and has the focus. */
  async open(): Promise<void> {
    const { drawer } = this;
    const before = layers.get(drawer);
    layers.set(drawer, this);
    // A drawer that has left the page and come back may still have its former layer.
    if (before) await before.#closed.promise;
    if (this.#isAbandoned) this.#closed.resolve();
    else await this.#open();
  }

  #open(): Promise<void> {
    const { drawer: popup } = this;
    const { edge, layerSelectors, modality, place, autoDismiss, leave, lost } = this.options;
    const { activeElement: launcher } = document;
    return new Promise((resolve) => {
      this.#service.open({
        popup,
        launcher,
        modality,
        layerSelectors,
        layerLevel: LAYER_LEVEL.TOP_LEVEL,
        events: {
          beforeOpen: () => {
            popup.hidden = false;
            place?.();
            return slideIn(popup, { direction: wayIn[edge] });
          },
          afterOpen: () => {
            focusDrawer(popup);
            resolve();
          },
          beforeClose: () => (this.#isLost ? undefined : slideOut(popup, { direction: edge })),
          afterClose: () => {
            popup.removeAttribute('style');
            resolve();
            this.#closed.resolve();
            if (this.#isLost && popup.isConnected) lost();
          },
          close: leave,
          remove: () => {
            this.#isLost = true;
            this.#service.close({ popup });
          },
          refresh: place,
          autoDismiss,
        },
      });
    });
  }

  /** Settles when the drawer is back in its place, hidden, and the focus where it was before. */
  async close(): Promise<void> {
    const { drawer: popup } = this;
    const hadFocus = popup.contains(document.activeElement);
    this.#service.close({ popup });
    await this.#closed.promise;
    if (hadFocus) this.#giveFocusBack();
  }
}
