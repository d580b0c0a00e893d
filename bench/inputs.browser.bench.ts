import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { measure } from './harness.ts';
import 'kxs/kxinputtext';

const fields = Array.from({ length: 50 }, (_, index) => ({ label: `Field ${index}`, value: `Value ${index}` }));

function createForm(): HTMLElement {
  const form = document.createElement('main');
  form.dataset.kxBindingProvider = 'none';
  document.body.append(form);
  return form;
}

// Baseline: native inputs with a label, which are ready immediately. A field takes about a millisecond, and the page
// needs a few more tasks until it reports that it's ready.
measure({
  name: 'inputs/open a form of 50 text inputs',
  goal: 20,
  prepare: createForm,
  async work(form) {
    for (const { label, value } of fields) {
      const element = document.createElement('kx-input-text');
      form.append(element);
      if (element instanceof BridgedElement) element.setProperties({ labelHint: label, value });
    }
    await Context.getPageContext().getBusyContext().whenReady();
    return form.offsetHeight;
  },
  baseline(form) {
    for (const { label, value } of fields) {
      const element = document.createElement('label');
      const input = document.createElement('input');
      input.value = value;
      element.append(label, input);
      form.append(element);
    }
    return form.offsetHeight;
  },
  cleanUp: (form) => form.remove(),
});
