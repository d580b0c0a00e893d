/*
 * Checks how the options of the application and of single items are combined with the defaults.
 * The first test covers whole options through `calcOptions`; the second passes its result on to
 * the functions that style nodes, links and promoted links.
 */
import { expect, it } from 'vitest';
import { CSSStyle } from '../plx/style/cssStyle.ts';
import { DiagramDefaults, styleLink, styleNode, stylePromotedLink } from './diagramDefaults.ts';

const defaults = new DiagramDefaults();
/**
 * Reads one property of a parsed style. Any other value is returned whole, so a style that wasn't
 * parsed fails the comparison.
 */
const styleOf = (style: unknown, name: string) => (style instanceof CSSStyle ? style.getStyle(name) : style);

it("merges options with the defaults at every depth, and doesn't copy data", () => {
  const nodes = [{ id: 1 }];
  const options = defaults.calcOptions({ nodes, dnd: { drag: { nodes: { dataTypes: 'text/plain' } } } });
  // `toBe` compares identity, so a copy with equal content would fail.
  expect(options.nodes).toBe(nodes);
  expect(options.dnd).toEqual({
    drag: { nodes: { dataTypes: 'text/plain' }, ports: {} },
    drop: { background: {}, nodes: {}, links: {}, ports: {} },
  });
  // A duration of 0 overrides even the explicit 'auto'.
  const withoutAnimation = defaults.calcOptions({
    animationOnDisplay: 'auto',
    styleDefaults: { animationDuration: 0 },
  });
  expect(withoutAnimation).toMatchObject({ animationOnDisplay: 'none', animationOnDataChange: 'none' });
});

it('fills in missing values of an item with the defaults for nodes or links', () => {
  const options = defaults.calcOptions({ styleDefaults: { linkDefaults: { width: 3 } } });
  const childNodes = [{ id: 2 }];
  const node = styleNode(
    { id: 0, icon: { color: 'red' }, labelStyle: { color: '#0000ff' }, nodes: childNodes },
    options,
  );
  expect(node.icon).toEqual({ width: 10, height: 10, pattern: 'none', shape: 'circle', color: 'red' });
  expect([styleOf(node.labelStyle, 'color'), styleOf(node.labelStyle, 'font-weight')]).toEqual(['#0000ff', 'bold']);
  expect(node.nodes).toBe(childNodes);
  // The default color is still there, so styling the previous node didn't write its '#0000ff' into
  // the shared defaults.
  expect(styleOf(styleNode({ id: 1 }, options).labelStyle, 'color')).toBe('#383A47');
  expect(styleLink({ color: 'red' }, options)).toMatchObject({ color: 'red', width: 3, _style: { _type: 'solid' } });
  // The width of 3 set in `linkDefaults` doesn't reach promoted links, which keep their own 1.
  const promoted = stylePromotedLink({ id: 'a-b' }, options);
  expect(promoted).toMatchObject({ color: '#778999', width: 1, _style: { _type: 'dot', strokeDasharray: '2,3' } });
  expect(promoted.labelStyle).toBeUndefined();
});
