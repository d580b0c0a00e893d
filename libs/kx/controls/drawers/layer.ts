import { slideIn, slideOut } from '../../kernel/animation/animationUtils.ts';
import { Deferred } from '../../kernel/deferred.ts';
import type { DismissalEvent } from '../../popup/dismissalEvent.ts';
import { LAYER_LEVEL } from '../../popup/options.ts';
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
}

const wayIn = { start: 'end', end: 'start', bottom: 'top' } as const;

/** A drawer that lies above the page. */
export class DrawerLayer {
  readonly #service = PopupService.getInstance();
  readonly #closed = new Deferred<void>();
  readonly #giveFocusBack = rememberFocus();
  /** The component that has rendered the drawer has left the page. */
  #isAbandoned = false;

  constructor(
    private readonly drawer: HTMLElement,
    private readonly options: DrawerLayerOptions,
  ) {}

  /** Settles when the drawer is there and has the focus. */
  open(): Promise<void> {
    const { drawer: popup } = this;
    const { edge, layerSelectors, modality, place, autoDismiss, leave } = this.options;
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
          beforeClose: () => (this.#isAbandoned ? undefined : slideOut(popup, { direction: edge })),
          afterClose: () => {
            popup.removeAttribute('style');
            resolve();
            this.#closed.resolve();
          },
          close: leave,
          remove: () => {
            this.#isAbandoned = true;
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
