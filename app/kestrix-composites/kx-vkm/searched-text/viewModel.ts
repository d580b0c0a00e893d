/*
 * Lets users end a search by emitting "endSearch", which the host has to act on. While the element
 * is connected, the same handler is also registered with `FrontLayer`.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { Runtime } from 'vkcore';
import { say } from '../../../i18n/list.ts';
import { FrontLayer } from '../../../shell/frontLayer.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { SearchedTextProperties } from './index.ts';

export class SearchedTextViewModel implements ViewModel {
  readonly translate = say;
  /**
   * Does nothing until `connected` has stored the real remover, so `disconnected` can call it in
   * any case.
   */
  #removeLayer = () => {};

  constructor(private readonly context: ViewModelContext<SearchedTextProperties>) {}

  connected(): void {
    this.#removeLayer = Runtime.current.get(FrontLayer).add(this.endSearch);
  }

  disconnected(): void {
    this.#removeLayer();
  }

  readonly endSearch = (): void => emitEvent(this.context.element, 'endSearch', null);
}
