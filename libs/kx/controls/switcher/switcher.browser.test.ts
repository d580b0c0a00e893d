import { BaseComponent, createWidget } from 'kxs/kxcomponentcore';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import 'kxs/kxswitcher';

const page = useTestPage();

it('kx-switcher shows the content of one slot, and notifies the widgets in it', async () => {
  const steps: string[] = [];
  class Note extends BaseComponent {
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
  for (const id of ['a', 'b']) createWidget(Note, page.find(`#${id}`), {});
  expect(shown()).toEqual(['b']);
  switcher.value = 'a';
  switcher.refresh();
  expect([shown(), steps]).toEqual([['a'], ['a shown', 'b hidden']]);
});

it('kx-switcher handles added and removed children, and restores their display style', async () => {
  const switcher = await page.show('<kx-switcher><p>Rest</p></kx-switcher>');
  const [late, other] = [document.createElement('p'), document.createElement('p')];
  late.style.display = 'none';
  other.slot = 'a';
  switcher.append(late, other);
  await expect.poll(() => [late, other].map((child) => child.checkVisibility())).toEqual([true, false]);
  page.host.append(late, other);
  await expect.poll(() => [late, other].map((child) => child.style.display)).toEqual(['none', '']);
});
