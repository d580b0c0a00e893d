import { sampleCards } from 'app/dev/cards/samples/sampleItems.ts';
import { Context } from 'kxs/kxcontext';
import { observable } from 'kxs/kxobservable';
import { SimulatedPhone } from 'platform/simulated';
import { startCore } from 'vkcore';
import { measure } from './harness.ts';
import 'app/kestrix-composites/kx-vkm/card/index.ts';
import 'app/theme/index.css';

const count = 200;

startCore(await new SimulatedPhone().start());
const items = await sampleCards('accounts', { count });
if (items.length !== count) throw new Error('The samples are missing');
// Replaces the cards' own observables, because those delay new values a little. The delay isn't part of the
// measurement.
const towns = items.map(({ secondaryItem }) => {
  if (!secondaryItem) throw new Error('The samples have no second line');
  secondaryItem.value = observable(secondaryItem.value?.peek());
  return secondaryItem.value;
});

function createHost(): HTMLElement {
  const host = document.createElement('main');
  host.dataset.kxBindingProvider = 'none';
  document.body.append(host);
  return host;
}

/** Both sides read the height at the end, so that styles and layout are included. */
async function draw(host: HTMLElement): Promise<number> {
  host.append(...items.map((item) => Object.assign(document.createElement('kx-vkm-card'), { item })));
  await Context.getPageContext().getBusyContext().whenReady();
  return host.offsetHeight;
}

function setAsText(host: HTMLElement, markup: string): number {
  host.innerHTML = markup;
  return host.offsetHeight;
}

async function readMarkup(): Promise<string> {
  const host = createHost();
  await draw(host);
  host.remove();
  // Replaces the card elements, which would draw themselves again, and removes the comments that bindings leave.
  return [...host.children].map(({ innerHTML }) => `<div>${innerHTML.replace(/<!--.*?-->/gs, '')}</div>`).join('');
}

const markup = await readMarkup();

measure({
  name: `cards/draw ${count} record cards`,
  goal: 2.6,
  prepare: createHost,
  work: draw,
  baseline: (host) => setAsText(host, markup),
  cleanUp: (host) => host.remove(),
});

let round = 0;

measure({
  name: `cards/change one value on each of ${count} record cards`,
  goal: 0.3,
  async prepare(side) {
    const host = createHost();
    if (side === 'work') await draw(host);
    else setAsText(host, markup);
    return host;
  },
  work(host) {
    round++;
    for (const town of towns) town.value = `Town ${round}`;
    return host.offsetHeight;
  },
  baseline: (host) => setAsText(host, markup),
  cleanUp: (host) => host.remove(),
});
