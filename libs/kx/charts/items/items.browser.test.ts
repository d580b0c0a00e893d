/*
 * Checks in a browser that tag clouds and picto charts keep focus and selection by item id across
 * redraws. One component goes through a resize, a shift of its items and the loss of the focused
 * item, so each step depends on the state left by the one before.
 */
import { PictoChart } from 'kxs/kxpictochart-toolkit';
import { TagCloud } from 'kxs/kxtagcloud-toolkit';
import { expect, it } from 'vitest';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing(300, 150);

it.each([
  ['tag cloud', () => new TagCloud(drawing.context)],
  ['picto chart', () => new PictoChart(drawing.context)],
])('a %s keeps its focused and its selected item when it is drawn again', (_, create) => {
  const component = create();
  drawing.context.getStage().addChild(component);
  drawing.context.setKeyboardFocusArray([component]);
  // The host needs a tab index to take the focus, and the focus effect is restored only while the
  // document's focus is inside the container.
  drawing.host.tabIndex = 0;
  drawing.host.focus();
  const items = ['a', 'b', 'c'].map((id) => ({ id, label: id, name: id, value: 1 }));
  const describeFocus = () => {
    const focus = component.getEventManager().getFocus();
    return [focus?.getId?.(), focus?.isShowingKeyboardFocusEffect?.()];
  };
  component.render({ items, selectionMode: 'single' }, 300, 150);
  const right = new KeyboardEvent('keydown', { key: 'ArrowRight', keyCode: 39, bubbles: true, cancelable: true });
  drawing.host.dispatchEvent(right);
  component.render(undefined, 200, 150);
  expect(describeFocus()).toEqual(['b', true]);
  expect([0, 1, 2].map((index) => component.getAutomation().getItem(index)?.selected)).toEqual([false, true, false]);
  // Item "b" moves from index 1 to 0, so a focus kept by index would end up at "c".
  component.render({ items: items.slice(1) });
  expect(describeFocus()).toEqual(['b', true]);
  // Now "b" is gone, and the focus falls back to the first item.
  component.render({ items: items.slice(0, 1) });
  expect(describeFocus()).toEqual(['a', true]);
  component.destroy();
});
