import type { EventCallback } from '../../plx/component/contract.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { idOfOptions } from '../treeData.ts';
import type { TreeNodeOptions, TreeViewOptions } from '../treeOptions.ts';
import { Breadcrumbs, TARGET_HEIGHT } from './breadcrumbs.ts';

const COMPONENT_GAP = 6;
/** Label of nodes without a name, so that users can click them. */
const NAMELESS = '\u2026';

interface DrilledView extends Container {
  getOptions(): TreeViewOptions;
  readonly __processBreadcrumbsEvent: EventCallback;
}

/**
 * Creates the breadcrumbs at the top of `space`, and removes their height from it. The caller adds them to the view.
 */
function render(
  view: DrilledView,
  space: Rectangle,
  ancestors: readonly TreeNodeOptions[],
  rootLabel: string | undefined,
): Breadcrumbs {
  const { styleDefaults, translations } = view.getOptions();
  const { _drillTextStyle, _currentTextStyle } = styleDefaults ?? {};
  const labelStyle = new CSSStyle('cursor: pointer;').merge(_drillTextStyle);
  const underlined = labelStyle.clone().merge(new CSSStyle('text-decoration: underline;'));
  const trail = new Breadcrumbs(view.getCtx(), view.__processBreadcrumbsEvent, {
    labelStyle,
    labelStyleOver: underlined,
    labelStyleDown: underlined,
    ...(_currentTextStyle && { disabledLabelStyle: _currentTextStyle }),
  });
  // Adds the trail to the view only to measure it there.
  view.addChild(trail);
  const [topAncestor] = ancestors.slice(-1);
  const parentCrumbs = ancestors.map((node) => ({
    id: idOfOptions(node),
    label: node.label || (node === topAncestor && translations?.tooltipRestore) || NAMELESS,
  }));
  trail.render([...parentCrumbs.reverse(), { label: rootLabel || NAMELESS }], space.w);
  trail.setTranslate(space.x, space.y);
  const height = Math.max(trail.getDimensions().h + COMPONENT_GAP, TARGET_HEIGHT);
  trail.widenTargets();
  space.y += height;
  space.h -= height;
  view.removeChild(trail);
  return trail;
}

export const TreeBreadcrumbsRenderer = { render } as const;
