/*
 * Demonstrates widgets that are declared in markup and driven by a small view model. `render`
 * writes the markup into the host and binds it to two observables and two handlers. The button,
 * the status text and the collapsible share `isOpen`, so a change by one of them reaches the
 * others.
 */
import 'kxs/kxcollapsible';
import 'kxs/kxmenu';
import { bindNodes } from 'kxs/kxbinding';
import { observable } from 'kxs/kxobservable';
import type { Piece } from '../piece.ts';

const markup = `
  <h3>A widget that follows its view model, and writes back</h3>
  <p class="workbench-note" role="status"><kx-bind-text value="[[isOpen.value ? 'Open' : 'Closed']]"></kx-bind-text></p>
  <div class="workbench-row">
    <button type="button" class="vkm-button vkm-button-small vkm-button-second" on-click="[[toggle]]">Open or close</button>
  </div>
  <div data-bind="kxComponent: {component: 'kxCollapsible', expanded: isOpen}">
    <h4>Notes of the last visit</h4>
    <p>The compressor of cold room 2 is loud. Offer a service before June.</p>
  </div>
  <h3>A context menu on any element</h3>
  <button type="button" class="vkm-button vkm-button-small vkm-button-second" data-bind="kxContextMenu: '#binding-menu'">
    Right-click, long-press, or press Shift+F10</button>
  <p class="workbench-note" role="status"><kx-bind-text value="[[chosen]]"></kx-bind-text></p>
  <kx-menu id="binding-menu" on-kx-action="[[choose]]">
    <kx-option value="call">Call</kx-option><kx-option value="visit">Plan a visit</kx-option>
  </kx-menu>`;

/**
 * `isBound` keeps the workbench from setting the host's binding provider to `none`.
 */
export const piece: Piece = {
  title: 'Widgets in binding strings',
  isBound: true,
  render(host) {
    const isOpen = observable(false);
    const chosen = observable('Nothing chosen');
    const toggle = () => {
      isOpen.value = !isOpen.value;
    };
    const choose = ({ target }: Event) => {
      // The check is needed because an event's target can be null or no element. If it's the
      // option "Call", the note becomes "Chosen: Call".
      if (target instanceof HTMLElement) chosen.value = `Chosen: ${target.textContent}`;
    };
    host.innerHTML = markup;
    // The names in `$data` must match those in the markup, which has to be in the host by now. The
    // workbench keeps the result, if it's a function, and calls it before it opens the next piece.
    return bindNodes(host, { $data: { isOpen, chosen, toggle, choose } });
  },
};
