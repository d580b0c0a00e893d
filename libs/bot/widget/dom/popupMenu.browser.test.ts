/*
 * Drives a menu and its submenu with key presses and clicks, and checks which of them is open,
 * where the focus is and which items were chosen. Each test builds its menus with `showMenus`,
 * which also replaces `cleanUp`, so that listeners on the document and elements are gone before
 * the next test.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createTestUtil } from '../domUtil.testing.ts';
import { createListItem, PopupMenu } from './popupMenu.ts';

let cleanUp = () => {};
afterEach(() => cleanUp());

function showMenus() {
  const util = createTestUtil();
  const widget = util.createDiv(['widget']);
  const clickedItems: string[] = [];
  const createItem = (text: string, withSubMenu = false) =>
    createListItem(util, {
      id: text,
      text,
      value: text,
      cssClass: 'item',
      withSubMenu,
      onClick: () => clickedItems.push(text),
    });
  const button = util.createButton();
  button.id = 'opener';
  const languages = createItem('Languages', true);
  const menu = new PopupMenu(util, { id: 'menu', css: [], button, items: [createItem('Clear'), languages] });
  // `languages` has to be created with its submenu flag, because the constructor reads that class
  // from its button.
  const subMenu = new PopupMenu(util, { id: 'sub-menu', css: [], button: languages, items: [createItem('German')] });
  widget.append(button, menu.element, subMenu.element);
  document.body.append(widget);
  cleanUp = () => {
    util.destroy();
    widget.remove();
  };
  return { button, chosen: clickedItems, menu, subMenu };
}

const getFocusedId = () => document.activeElement?.id;

test('a menu can be used with the keyboard', async () => {
  const { button, chosen, menu, subMenu } = showMenus();
  button.focus();
  await userEvent.keyboard('{ArrowDown}');
  expect([menu.isOpen, getFocusedId()]).toEqual([true, 'Clear']);
  await userEvent.keyboard('{ArrowUp}');
  expect(getFocusedId()).toBe('Languages');
  document.activeElement?.classList.add('yelt-chat-disable');
  await userEvent.keyboard('{Enter}');
  expect([subMenu.isOpen, chosen]).toEqual([false, []]);
  await userEvent.keyboard('{Escape}');
  expect([menu.isOpen, getFocusedId()]).toEqual([false, 'opener']);
  // The first Enter opens the menu and focuses Clear, the second clicks it. That click bubbles to
  // the document, where the menu's own listener closes it.
  await userEvent.keyboard('{Enter}{Enter}');
  expect([menu.isOpen, chosen]).toEqual([false, ['Clear']]);
});

test('a menu stays open while the submenu of one of its items is open', () => {
  const { button, menu, subMenu } = showMenus();
  const areOpen = () => [menu.isOpen, subMenu.isOpen];
  const press = (id: string) => document.getElementById(id)?.click();
  button.click();
  expect(areOpen()).toEqual([true, false]);
  // This click reaches the document too, but its target belongs to an item with a submenu inside
  // the menu, so the menu stays open.
  press('Languages');
  expect(areOpen()).toEqual([true, true]);
  press('German');
  expect(areOpen()).toEqual([false, false]);
});
