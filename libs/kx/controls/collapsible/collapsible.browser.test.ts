/*
 * Checks collapsible sections and the accordion in a real browser, with actual clicks and keys.
 * Each test puts markup on the test page, acts on it, waits with `settle` where an animation has
 * to finish, and then compares state, visibility or the recorded events.
 */
import axe from 'axe-core';
import { Collapsible } from 'kxs/kxcollapsible';
import { createWidget } from 'kxs/kxcomponentcore';
import { Context } from 'kxs/kxcontext';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxaccordion';

const page = useTestPage();
const section = (name: string, content = name, attributes = '') =>
  `<kx-collapsible id="${name}" ${attributes}><span slot="header">${name}</span><p>${content}</p></kx-collapsible>`;
/**
 * The child combinators matter with nested sections: they find the icon of this section, not that
 * of one in its content.
 */
const icon = (id: string) => page.find(`#${id} > .kx-collapsible-header > button`);

/**
 * Returns the array at once, and the listeners fill it later. They sit on the host, so events of
 * nested sections are recorded as well, in the order in which they fire.
 */
function record(): readonly string[] {
  const events: string[] = [];
  for (const type of ['kxBeforeExpand', 'kxExpand', 'kxCollapse']) {
    page.host.addEventListener(type, ({ target }) => events.push(`${type} ${target instanceof Element && target.id}`));
  }
  return events;
}

it('kx-collapsible expands with an animation, during which the page is busy', async () => {
  const events = record();
  await page.show(section('Thread', section('Reply')));
  const element = page.find('kx-collapsible');
  expect([events, page.find('p').checkVisibility()]).toEqual([[], false]);
  // Uses a synchronous click, because the animation might end before the check otherwise.
  page.find('#Thread > .kx-collapsible-header').click();
  expect(Context.getPageContext().getBusyContext().isReady()).toBe(false);
  await page.settle();
  expect([element.expanded, element.className.includes('kx-expanded'), page.find('p').checkVisibility()]).toEqual([
    true,
    true,
    true,
  ]);
  await userEvent.click(icon('Reply'));
  await page.settle();
  // Thread stays open because its listener is on its own header, and Reply is in its content.
  // Thread therefore has no collapse event in the list.
  expect([element.expanded, events]).toEqual([
    true,
    ['kxBeforeExpand Thread', 'kxExpand Thread', 'kxBeforeExpand Reply', 'kxExpand Reply'],
  ]);
  const { violations } = await axe.run(page.host, { rules: { region: { enabled: false } } });
  expect(violations.map(({ id }) => id)).toEqual([]);
});

it('kx-collapsible, with expand-area="disclosureIcon", expands only when the icon is pressed', async () => {
  await page.show(section('Mail', 'Text', 'expand-area="disclosureIcon"'));
  const element = page.find('kx-collapsible');
  await userEvent.click(page.find('#Mail [slot=header]'));
  expect(element.expanded).toBe(false);
  // Refuses one expansion only. The refused press still moves the focus to the icon, which is why
  // Enter reaches it below and opens the section.
  element.addEventListener('kxBeforeExpand', (event) => event.preventDefault(), { once: true });
  await userEvent.click(icon('Mail'));
  expect(element.expanded).toBe(false);
  await userEvent.keyboard('{Enter}');
  expect(element.expanded).toBe(true);
});

it('kx-collapsible expands even if its header moves during the press', async () => {
  await page.show(`<p id="news">News</p>${section('Mail')}`);
  const title = page.find('#Mail [slot=header]');
  // The paragraph above disappears 30 ms after the pointer goes down, while the button is held for
  // 150 ms. The header has thus moved up before the release.
  title.addEventListener('pointerdown', () => setTimeout(() => page.find('#news').remove(), 30));
  await userEvent.click(title, { delay: 150 });
  await expect.poll(() => page.find('kx-collapsible').expanded).toBe(true);
});

it('kx-accordion keeps only one section open', async () => {
  await page.show(`<kx-accordion>${section('One', '1', 'expanded')}${section('Two')}</kx-accordion>`);
  // One starts open, so opening Two must close it.
  await userEvent.click(icon('Two'));
  await page.settle();
  expect([...page.host.querySelectorAll('kx-collapsible')].map(({ expanded }) => expanded)).toEqual([false, true]);
});

it('kx-collapsible expands immediately and fires its events while the page is hidden', async () => {
  await page.show(section('Mail'));
  const events = record();
  // On a hidden page the final state is applied without waiting. Both events have therefore fired
  // when `expand` returns, and the test needs no `settle`.
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  page.find('kx-collapsible').expand();
  expect([page.find('p').checkVisibility(), events]).toEqual([true, ['kxBeforeExpand Mail', 'kxExpand Mail']]);
  visibility.mockRestore();
});

it('kx-collapsible can be created from plain elements, and restores them when destroyed', async () => {
  const markup = '<h2>Mail <button type="button">Reply</button></h2><p>Text</p>';
  const element = await page.show(`<section>${markup}</section>`);
  const collapsible = createWidget(Collapsible, element, { disabled: true });
  const reply = page.find('h2 button');
  // The first element becomes the header, and its button can't be reached with the keyboard while
  // the section is disabled.
  expect([page.find('p').checkVisibility(), reply.tabIndex]).toEqual([false, -1]);
  collapsible.option('disabled', false);
  // A button in the header keeps its own purpose, so pressing it must not open the section.
  reply.click();
  expect(collapsible.option('expanded')).toBe(false);
  // Clicks near the corner of the heading, to hit the text instead of the button.
  await userEvent.click(page.find('h2'), { position: { x: 2, y: 2 } });
  await page.settle();
  expect(page.find('p').checkVisibility()).toBe(true);
  collapsible.destroy();
  expect([element.innerHTML, element.className]).toEqual([markup, '']);
});
