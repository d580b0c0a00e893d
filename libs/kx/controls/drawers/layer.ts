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
  /** Moves the focus into the drawer after it has opened, if needed. By default, the drawer always takes the focus. */
  readonly takeFocus?: () => void;
  /**
   * Moves the focus out of the drawer after it has closed. By default, to the element that had the focus before the
   * drawer opened.
   */
  readonly restoreFocus?: () => void;
  /** Called when the drawer must be repositioned, because the page was scrolled or resized. */
  readonly place?: () => void;
  readonly autoDismiss?: ((event: DismissalEvent) => void) | undefined;
  /** Called when the drawer should close as if the user had closed it. */
  readonly requestClose: () => void;
  /** Called when the layer has closed because the application moved the drawer out of it. */
  readonly handleLost: () => void;
}

const slideInDirections = { start: 'end', end: 'start', bottom: 'top' } as const;

/** The latest layer of each drawer. */
const layers = new WeakMap<HTMLElement, DrawerLayer>();

/** Shows a drawer in front of the page. */
export class DrawerLayer {
  readonly #service = PopupService.getInstance();
  readonly #closed = new Deferred<void>();
  readonly #restoreFocus: () => void;
  #modality: string | undefined;
  #isAbandoned = false;
  #isClosing = false;
  /** True when the application has moved the drawer out of its layer. */
  #isLost = false;

  constructor(
    private readonly drawer: HTMLElement,
    private readonly options: DrawerLayerOptions,
  ) {
    this.#modality = options.modality;
    this.#restoreFocus = options.restoreFocus ?? rememberFocus();
  }

  /** Changes the modality of a drawer that is open or opening. */
  setModality(modality: string): void {
    if (this.#isClosing) return;
    this.#modality = modality;
    this.#service.changeOptions({ popup: this.drawer, modality });
    if (modality === 'modal' && !this.drawer.contains(document.activeElement)) this.#takeFocus();
  }

  #takeFocus(): void {
    if (this.options.takeFocus) this.options.takeFocus();
    else focusDrawer(this.drawer);
  }

  /** Called when the component that has rendered the drawer leaves the page. */
  abandon(): void {
    this.#isAbandoned = true;
  }

  /** Resolves when the drawer is open and has the focus. */
  async open(): Promise<void> {
    const { drawer } = this;
    const previousLayer = layers.get(drawer);
    layers.set(drawer, this);
    // A drawer that was removed from the page and added again may still have its previous layer.
    if (previousLayer) await previousLayer.#closed.promise;
    if (this.#isAbandoned) this.#closed.resolve();
    else await this.#open();
  }

  #open(): Promise<void> {
    const { drawer: popup } = this;
    const { edge, layerSelectors, place, autoDismiss, requestClose, handleLost } = this.options;
    const { activeElement: launcher } = document;
    const modality = this.#modality;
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
            return slideIn(popup, { direction: slideInDirections[edge] });
          },
          afterOpen: () => {
            if (this.#modality !== modality) this.#service.changeOptions({ popup, modality: this.#modality });
            this.#takeFocus();
            resolve();
          },
          beforeClose: () => (this.#isLost ? undefined : slideOut(popup, { direction: edge })),
          afterClose: () => {
            popup.removeAttribute('style');
            resolve();
            this.#closed.resolve();
            if (this.#isLost && popup.isConnected) handleLost();
          },
          close: requestClose,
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

  /** Resolves when the drawer is hidden, back in its original place, and the focus is restored. */
  async close(): Promise<void> {
    const { drawer: popup } = this;
    const hadFocus = popup.contains(document.activeElement);
    this.#isClosing = true;
    this.#service.close({ popup });
    await this.#closed.promise;
    if (hadFocus) this.#restoreFocus();
  }
}
