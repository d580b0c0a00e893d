import { makeField } from 'app/kestrix-composites/kx-vkm/shared/field/testField.ts';
import { Context } from 'kxs/kxcontext';
import { observable } from 'kxs/kxobservable';
import { SimulatedPhone } from 'platform/simulated';
import { startCore } from 'vkcore';
import { measure } from './harness.ts';
import 'app/kestrix-composites/kx-vkm/input-form/index.ts';
import 'app/theme/index.css';

startCore(await new SimulatedPhone().start());

const displayTypes = ['text', 'selector', 'currency', 'multiLineText', 'email', 'percent', 'number', 'phone'];
const items = Array.from({ length: 80 }, (_, place) =>
  makeField(`Field ${place}`, `${place}`, { displayType: observable(displayTypes[place % displayTypes.length] ?? '') }),
);

function createPage(): HTMLElement {
  const page = document.createElement('main');
  page.dataset.kxBindingProvider = 'none';
  document.body.append(page);
  return page;
}

async function openForm(page: HTMLElement): Promise<number> {
  page.append(Object.assign(document.createElement('kx-vkm-input-form'), { items }));
  await Context.getPageContext().getBusyContext().whenReady();
  return page.offsetHeight;
}

function showPlainInputs(page: HTMLElement): number {
  for (const { name, value } of items) {
    const label = document.createElement('label');
    const input = document.createElement('input');
    label.className = 'vkm-field';
    input.className = 'vkm-field-value';
    input.value = String(value.peek());
    label.append(name, input);
    page.append(label);
  }
  return page.offsetHeight;
}

// On a phone four times as slow, the first fields stand there after some 200 ms, and all of them after less than a second.
measure({
  name: 'forms/open a form of 80 fields',
  goal: 14.5,
  prepare: createPage,
  work: openForm,
  baseline: showPlainInputs,
  cleanUp: (page) => page.remove(),
});
