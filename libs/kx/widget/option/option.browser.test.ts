/*
 * Renders an option in a real page and checks which child nodes remain, their order, and the call
 * of a custom renderer.
 */
import { BridgedElement } from 'kxs/kxcustomelement';
import { useTestPage } from 'kxs/kxtestpage';
import 'kxs/kxoption';
import { expect, it } from 'vitest';

const page = useTestPage();

it('an option shows only its label, between its icons', async () => {
  const option = await page.show(
    '<kx-option value="a"><i slot="endIcon"></i>Label<b slot="startIcon"></b><u slot="other"></u></kx-option>',
  );
  if (!(option instanceof BridgedElement)) throw new Error('The tag is not registered.');
  const expected = '<b slot="startIcon"></b>Label<i slot="endIcon"></i>';
  expect([option.innerHTML, option.getProperty('value')]).toEqual([expected, 'a']);
  // Moves the end icon to the front, so that `refresh` has an order to repair.
  option.prepend(option.lastChild ?? '');
  Reflect.get(option, 'refresh').call(option);
  expect(option.innerHTML).toBe(expected);
  const rendered: unknown[] = [];
  // Setting the property is enough to update the option, without another `refresh`.
  option.setProperty('customOptionRenderer', (element: unknown) => rendered.push(element));
  expect(rendered).toEqual([option]);
});
