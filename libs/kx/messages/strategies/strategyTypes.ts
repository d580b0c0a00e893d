/** Ways to show the parts of a control's assistance. */
export const STRATEGY_TYPE = {
  /** Only marks the control as invalid. */
  NONE: 'none',
  NOTEWINDOW: 'notewindow',
  PLACEHOLDER: 'placeholder',
  INLINE: 'inline',
  /** Shows the label inside a text field. */
  LABEL_EDGE_INSIDE: 'inside',
  /** Shows the label inside a control that isn't a text field. */
  LABEL_EDGE_INSIDE_FORM_CNTRL: 'insideformcontrol',
  USER_ASSISTANCE_INLINE: 'userassistanceinline',
} as const;

export type StrategyType = (typeof STRATEGY_TYPE)[keyof typeof STRATEGY_TYPE];

const {
  NONE,
  NOTEWINDOW,
  PLACEHOLDER,
  INLINE,
  LABEL_EDGE_INSIDE,
  LABEL_EDGE_INSIDE_FORM_CNTRL,
  USER_ASSISTANCE_INLINE,
} = STRATEGY_TYPE;

/** Settings that determine how the assistance is shown. */
export interface AssistanceSettings {
  /** "displayOptions", "compact", or a density of the theme, which shows everything below the field. */
  readonly mode: string;
  /**
   * Maps parts of the assistance, such as "messages" or "converterHint", to a strategy type, or to several in order of
   * preference.
   */
  readonly displayOptions: Readonly<Record<string, unknown>>;
  /** Preferred strategy type for the label. */
  readonly labelEdge: string;
  readonly hasPlaceholder: boolean;
  readonly hasLabelHint: boolean;
}

function accepts(type: string, part: string, { hasPlaceholder, hasLabelHint }: AssistanceSettings): boolean {
  switch (type) {
    case PLACEHOLDER:
      return part === 'converterHint' && !hasPlaceholder;
    case INLINE:
      return part === 'messages';
    case LABEL_EDGE_INSIDE:
    case LABEL_EDGE_INSIDE_FORM_CNTRL:
      return part === 'labelEdge' && hasLabelHint;
    default:
      return part !== 'labelEdge';
  }
}

function findType(part: string, preferredTypes: unknown, settings: AssistanceSettings): string {
  const types: readonly unknown[] = Array.isArray(preferredTypes) ? preferredTypes : [preferredTypes];
  return types.find((type): type is string => typeof type === 'string' && accepts(type, part, settings)) ?? NONE;
}

function getPreferredTypes({ mode, displayOptions }: AssistanceSettings): Readonly<Record<string, unknown>> {
  if (mode === 'displayOptions') return displayOptions;
  if (mode === 'compact') {
    return { ...displayOptions, messages: NOTEWINDOW, validatorHint: NOTEWINDOW, converterHint: NOTEWINDOW };
  }
  return Object.fromEntries(
    Object.entries(displayOptions).map(([part, type]) => [part, type === NONE ? NONE : USER_ASSISTANCE_INLINE]),
  );
}

/** Order in which strategies are created and notified. */
const creationOrder = [
  NOTEWINDOW,
  PLACEHOLDER,
  INLINE,
  USER_ASSISTANCE_INLINE,
  LABEL_EDGE_INSIDE,
  LABEL_EDGE_INSIDE_FORM_CNTRL,
] as const;

/** Returns the strategies that a control needs, each with the parts that it shows. "none" is always included. */
export function planStrategies(settings: AssistanceSettings): ReadonlyMap<StrategyType, readonly string[]> {
  const partsByType = new Map<string, string[]>();
  for (const [part, preferredTypes] of Object.entries({
    ...getPreferredTypes(settings),
    labelEdge: settings.labelEdge,
  })) {
    const type = findType(part, preferredTypes, settings);
    const parts = partsByType.get(type);
    if (parts) parts.push(part);
    else partsByType.set(type, [part]);
  }
  const plan = new Map<StrategyType, readonly string[]>();
  for (const type of creationOrder) {
    const parts = partsByType.get(type);
    if (parts) plan.set(type, parts);
  }
  // A label inside the field takes the place of the placeholder, and manages the placeholder itself.
  if (plan.has(LABEL_EDGE_INSIDE)) plan.delete(PLACEHOLDER);
  return plan.set(NONE, partsByType.get(NONE) ?? []);
}
