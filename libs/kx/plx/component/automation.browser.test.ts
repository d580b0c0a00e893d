/*
 * Checks `Automation` in both directions, from an element to its name and from the name "tooltip"
 * back to an element, with a subclass that names the component's direct children.
 */
import { expect, it } from 'vitest';
import { Automation, Container, type Displayable, Rect } from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing();

class ItemAutomation extends Automation {
  protected override GetSubIdForDomElement(node: Displayable): string | undefined {
    const item = node.getPathToStage().find((ancestor) => ancestor.getParent() === this.component);
    // Tests the node and not its ID, so an item with the ID 0 still gets the name "item[0]".
    return item && `item[${item.getId()}]`;
  }
}

it('names the parts of a component, and its tooltip while it is visible', () => {
  const { context, host } = drawing;
  const [component, item, bar] = [new Container(context), new Container(context, 'g', 0), new Rect(context)];
  context.getStage().addChild(component);
  component.addChild(item);
  item.addChild(bar);

  const automation = new ItemAutomation(component);
  expect(automation.getSubIdForDomElement(bar.getElem())).toBe('item[0]');
  expect(automation.getSubIdForDomElement(host)).toBeUndefined();
  expect(automation.getDomElementForSubId('tooltip')).toBeUndefined();
  context.getTooltipManager().showDatatip(5, 5, 'Revenue', '#000000');
  // The lookup returns undefined for a hidden tooltip, but `getSubIdForDomElement` accepts only an
  // element or null.
  const tooltip = automation.getDomElementForSubId('tooltip') ?? null;
  expect(tooltip?.textContent).toBe('Revenue');
  expect(automation.getSubIdForDomElement(tooltip)).toBe('tooltip');
});
