/*
 * Shows three ways to bring in content late or from elsewhere: a part that is bound when first
 * shown, nodes held by the view model, and a template that the page can replace. render adds the
 * markup to the host and binds it there to a view model, whose methods the buttons call. It
 * returns the result of bindNodes so that the binding can be ended.
 */
import { bindNodes } from 'kxs/kxbinding';
import { subtreeHidden, subtreeShown } from 'kxs/kxcomponentcore';
import { Composite } from 'kxs/kxcomposite';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable } from 'kxs/kxobservable';
import { boundButton } from '../button.ts';
import type { Piece } from '../piece.ts';

const text = (expression: string) => `<kx-bind-text value="[[${expression}]]"></kx-bind-text>`;

const visit = { customer: 'Meier & Sons', place: 'Plant gate 2, Mallow' };
/**
 * Both node lists are parsed once and kept, because swap tells them apart by identity.
 */
const brief = HtmlUtils.stringToNodeArray(`<strong>${text('customer')}</strong>`);
const full = HtmlUtils.stringToNodeArray(`<strong>${text('customer')}</strong><span>${text('place')}</span>`);

class LateContentViewModel {
  readonly customers = ['Okonkwo Cold Storage', 'Brightwater Clinic'];
  readonly config = observable({ view: brief, data: visit });
  /**
   * Called from the deferred paragraph, so the time it displays reveals when that part was bound.
   */
  readonly now = () => new Date().toLocaleTimeString();

  constructor(private readonly page: HTMLElement) {}

  /**
   * Takes the first paragraph of the host, which is the one that starts hidden in the markup.
   */
  readonly showOrHide = () => {
    const panel = this.page.querySelector('p');
    if (!panel) return;
    panel.hidden = !panel.hidden;
    // Changing hidden alone does not inform the framework. These calls do, and subtreeShown is
    // what lets kx-defer bind its content on the first showing.
    if (panel.hidden) subtreeHidden(panel);
    else subtreeShown(panel);
  };

  readonly swap = () => {
    // Assigns a whole new object, as a change inside the old one would not be noticed by the
    // observable. The data stay the same; only the nodes switch between name alone and name with
    // place.
    this.config.value = { view: this.config.value.view === brief ? full : brief, data: visit };
  };
}

const markup = `
  <h3>kx-defer: bound when it is first shown</h3>
  <div class="workbench-tile">
    ${boundButton('showOrHide', 'Show or hide')}
    <p hidden><kx-defer>Bound once, at ${text('now()')}</kx-defer></p>
  </div>
  <h3>kx-bind-dom: nodes of the view model</h3>
  <div class="workbench-tile">
    ${boundButton('swap', 'Change the nodes')}
    <kx-bind-dom config="[[config]]"></kx-bind-dom>
  </div>
  <h3>kx-bind-template-slot: with the composite's own template, and with one from the page</h3>
  <workbench-names class="workbench-tile" names="[[customers]]"></workbench-names>
  <workbench-names class="workbench-tile" names="[[customers]]">
    <template slot="name" data-kx-as="row"><strong>${text('row.number')}. ${text('row.name')}</strong></template>
  </workbench-names>`;

// Registered once when the module loads, before render uses the tag. For each name the slot passes
// an object with the name and a number that starts at 1. The inner template is the fallback and
// reads that object as own; a template from the page takes its place and calls it row.
Composite.register('workbench-names', {
  viewModel: {},
  view: `<kx-bind-for-each data="[[$properties.names]]"><template>
    <kx-bind-template-slot name="name" data="[[{ name: $current.data, number: $current.index + 1 }]]" as="own">
      <template><span>${text('own.name')}</span></template>
    </kx-bind-template-slot>
  </template></kx-bind-for-each>`,
  metadata: { properties: { names: { type: 'Array<string>' } }, slots: { name: {} } },
});

export const piece: Piece = {
  title: 'Deferred and replaceable content',
  isBound: true,
  render(host) {
    // The nodes must be in the host first, because bindNodes works on what it finds there.
    host.append(...HtmlUtils.stringToNodeArray(markup));
    return bindNodes(host, { $data: new LateContentViewModel(host) });
  },
};
