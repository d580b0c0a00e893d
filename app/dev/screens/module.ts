/*
 * Shows how a bound module changes its view when `config` receives another configuration or a
 * promise of one. "New" builds a configuration at each press, "Slow" delivers one after two
 * seconds, and "Cached" hands out the same one again. The number of visits lives in the view
 * model, so it starts at 0 in a new view but continues in the cached one.
 */
import { bindNodes } from 'kxs/kxbinding';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { ModuleAnimations, type ModuleConfig } from 'kxs/kxmodule';
import { ModuleElementUtils } from 'kxs/kxmodule-element-utils';
import { observable } from 'kxs/kxobservable';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const markup = `
  <div class="workbench-tile">
    <strong><kx-bind-text value="[[name]]"></kx-bind-text></strong>
    <span><kx-bind-text value="[[count]]"></kx-bind-text> visits</span>
    <button type="button" class="vkm-button vkm-button-small vkm-button-second" on-click="[[visit]]">Visit</button>
  </div>`;

class Customer {
  readonly count = observable(0);

  constructor(readonly name: string) {}

  /**
   * An arrow function, so that `this` is still the customer when the binding calls it as a
   * listener.
   */
  readonly visit = (): void => {
    this.count.value += 1;
  };
}

/**
 * Parses the markup for each configuration, because a node can be in one place only and views
 * can't share their nodes.
 */
const open = (name: string): ModuleConfig => ({
  view: HtmlUtils.stringToNodeArray(markup),
  viewModel: new Customer(name),
});

/**
 * The configuration exists before the wait starts. `setTimeout` passes it on to `resolve` as an
 * argument.
 */
const delayed = (time: number, config: ModuleConfig) =>
  new Promise<ModuleConfig>((resolve) => setTimeout(resolve, time, config));

export const piece: Piece = {
  title: 'Module',
  isBound: true,
  render(host) {
    const config = observable<ModuleConfig | Promise<ModuleConfig>>(open('Ballymore Creamery'));
    // With the mode "none", the module leaves the view's nodes and bindings intact when another
    // view replaces it. In return, the piece has to release the view itself.
    const cachedModule: ModuleConfig = { ...open('Kerrigan Cold Storage'), cleanupMode: 'none' };
    const button = (label: string, choose: () => ModuleConfig | Promise<ModuleConfig>) =>
      make(
        'button',
        {
          type: 'button',
          className: 'vkm-button vkm-button-small',
          onclick() {
            config.value = choose();
          },
        },
        label,
      );
    const module = make('div');
    module.innerHTML = '<kx-module config="[[config]]" animation="[[animation]]"></kx-module>';
    host.append(
      make(
        'p',
        { className: 'workbench-note' },
        'The last requested view stays, even if an earlier request finishes after it.',
      ),
      make(
        'div',
        { className: 'workbench-row' },
        button('New', () => open('Dunmore Bakery Group')),
        button('Slow', () => delayed(2000, open('Lough Derg Distillers'))),
        button('Cached', () => cachedModule),
      ),
      module,
    );
    const end = bindNodes(module, { $data: { config, animation: ModuleAnimations.fade } });
    return () => {
      end();
      // Follows the unbinding, when the module no longer uses the cached view.
      ModuleElementUtils.releaseView(cachedModule);
    };
  },
};
