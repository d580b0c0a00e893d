import { isLayer } from './layerMark.ts';

/** Results with which a visitor controls the rest of a visit. */
export const VISIT_RESULT = {
  /** Continue. */
  ACCEPT: 'accept',
  /** Skip the layers inside this one, and the remaining ones beside it. */
  REJECT: 'reject',
  /** End the visit. */
  COMPLETE: 'complete',
} as const;

export type VisitResult = (typeof VISIT_RESULT)[keyof typeof VISIT_RESULT];

export interface VisitContext {
  type: 'preOrder' | 'postOrder';
  /** 0 for layers that are directly inside the one where the visit began. */
  level: number;
}

type Visitor<Context> = (layer: HTMLElement, context: Context & VisitContext) => VisitResult;

interface Visit {
  (layer: Element, visitor: Visitor<object>): VisitResult;
  /** Passes the same context to all calls of the visitor. */
  <Context extends object>(layer: Element, visitor: Visitor<Context>, context: Context): VisitResult;
}

const createVisit =
  (type: VisitContext['type']): Visit =>
  (layer: Element, visitor: Visitor<object>, context: object = {}) =>
    visitTree(layer, visitor, Object.assign(context, { type, level: 0 }));

/** Visits the layers inside a layer, topmost first. Each one is visited before the layers inside it. */
export const preOrderVisit = createVisit('preOrder');

/** Visits the layers inside a layer, topmost first. Each one is visited after the layers inside it. */
export const postOrderVisit = createVisit('postOrder');

function visitTree<Context extends VisitContext>(
  layer: Element,
  visitor: Visitor<Context>,
  context: Context,
): VisitResult {
  // Visitors may close popups, which removes their layers.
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
