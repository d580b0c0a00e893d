import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import 'kxs/kxoption';
import { expect, it } from 'vitest';

it('shows its label between its icons, and nothing else', async () => {
  const host = document.createElement('div');
  host.dataset.kxBindingProvider = 'none';
  host.innerHTML =
    '<kx-option value="a"><i slot="endIcon"></i>Label<b slot="startIcon"></b><u slot="other"></u></kx-option>';
  document.body.append(host);
  await Context.getPageContext().getBusyContext().whenReady(1000);
  const option = host.firstElementChild;
  if (!(option instanceof BridgedElement)) throw new Error('The tag is not registered.');
  const expected = '<b slot="startIcon"></b>Label<i slot="endIcon"></i>';
  expect([option.innerHTML, option.getProperty('value')]).toEqual([expected, 'a']);
  option.prepend(option.lastChild ?? '');
  Reflect.get(option, 'refresh').call(option);
  expect(option.innerHTML).toBe(expected);
  const rendered: unknown[] = [];
  option.setProperty('customOptionRenderer', (element: unknown) => rendered.push(element));
  expect(rendered).toEqual([option]);
  host.remove();
});
