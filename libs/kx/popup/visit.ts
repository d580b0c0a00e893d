import { isLayer } from './layerMark.ts';

/** What a visitor wants of the rest of a visit. */
export const VISIT_RESULT = {
  /** Go on. */
  ACCEPT: 'accept',
  /** Leave out the other layers beside this one. */
  REJECT: 'reject',
  /** End the visit. */
  COMPLETE: 'complete',
} as const;

export type VisitResult = (typeof VISIT_RESULT)[keyof typeof VISIT_RESULT];

export interface VisitContext {
  type: 'preOrder' | 'postOrder';
  /** 0 for the layers directly in the one where the visit began. */
  level: number;
}

type Visitor<Context> = (layer: HTMLElement, context: Context & VisitContext) => VisitResult;

interface Visit {
  (layer: Element, visitor: Visitor<object>): VisitResult;
  /** All visitors get the same context. */
  <Context extends object>(layer: Element, visitor: Visitor<Context>, context: Context): VisitResult;
}

const visitIn =
  (type: VisitContext['type']): Visit =>
  (layer: Element, visitor: Visitor<object>, context: object = {}) =>
    visitTree(layer, visitor, Object.assign(context, { type, level: 0 }));

/** Visits the layers inside one, the upper ones first, and each before those in it. */
export const preOrderVisit = visitIn('preOrder');

/** The same, each after those in it. */
export const postOrderVisit = visitIn('postOrder');

function visitTree<Context extends VisitContext>(
  layer: Element,
  visitor: Visitor<Context>,
  context: Context,
): VisitResult {
  // Visitors may close popups, which takes their layers away.
  for (const child of [...layer.children].filter(isLayer).reverse()) {
    const before = context.type === 'preOrder' ? visitor(child, context) : VISIT_RESULT.ACCEPT;
    if (before === VISIT_RESULT.COMPLETE) return before;
    if (before === VISIT_RESULT.REJECT) break;
    context.level += 1;
    const inside = visitTree(child, visitor, context);
    context.level -= 1;
    if (inside === VISIT_RESULT.COMPLETE) return inside;
    const after = context.type === 'postOrder' ? visitor(child, context) : VISIT_RESULT.ACCEPT;
    if (after === VISIT_RESULT.COMPLETE) return after;
    if (after === VISIT_RESULT.REJECT) break;
  }
  return VISIT_RESULT.ACCEPT;
}
