/*
 * Checks in a real browser which children of a switcher are displayed, and which widgets hear
 * about a change. The first test changes the slot through `value`, the second adds and removes
 * children and waits for the switcher to react.
 */
import { BaseComponent, createWidget } from 'kxs/kxcomponentcore';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import 'kxs/kxswitcher';

const page = useTestPage();

it('kx-switcher shows the content of one slot, and notifies widgets when they are shown or hidden', async () => {
  const steps: string[] = [];
  class RecordingWidget extends BaseComponent {
    override _NotifyShown(): void {
      steps.push(`${this.element.id} shown`);
    }

    override _NotifyHidden(): void {
      steps.push(`${this.element.id} hidden`);
    }
  }
  await page.show(`<kx-switcher value="b"><p slot="a" id="a">A</p><p slot="b" id="b">B</p><p id="rest">Rest</p>
    </kx-switcher>`);
  const switcher = page.find('kx-switcher');
  const shown = () => [...switcher.children].filter((child) => child.checkVisibility()).map(({ id }) => id);
  // The widgets are created after the first rendering, so the record starts with the switch from b
  // to a.
  for (const id of ['a', 'b']) createWidget(RecordingWidget, page.find(`#${id}`), {});
  expect(shown()).toEqual(['b']);
  switcher.value = 'a';
  switcher.refresh();
  // Children are updated in document order, so a is shown before b is hidden.
  expect([shown(), steps]).toEqual([['a'], ['a shown', 'b hidden']]);
});

it('kx-switcher shows or hides added children, and restores the display style of removed ones', async () => {
  const switcher = await page.show('<kx-switcher><p>Rest</p></kx-switcher>');
  const [defaultChild, slottedChild] = [document.createElement('p'), document.createElement('p')];
  defaultChild.style.display = 'none';
  slottedChild.slot = 'a';
  switcher.append(defaultChild, slottedChild);
  // Polling is needed because a mutation observer reports the new children later, not during
  // `append`.
  await expect.poll(() => [defaultChild, slottedChild].map((child) => child.checkVisibility())).toEqual([true, false]);
  page.host.append(defaultChild, slottedChild);
  await expect.poll(() => [defaultChild, slottedChild].map((child) => child.style.display)).toEqual(['none', '']);
});
