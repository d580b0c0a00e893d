import type { services } from 'vkcore';
import type { ActionContext } from './contextualAction.ts';
import type { FormFieldProps } from './layoutField.ts';

type Feature = Awaited<ReturnType<services.FeatureDefinitionProvider['getAllActiveFeatures']>>[number];
type Action = NonNullable<Awaited<ReturnType<services.ActionDefinitionProvider['getAllActions']>>>[number];

/** What a screen lays out. Scripts of the server name these too. */
export const ViewTypes = {
  LIST: 'Mobile.List',
  DETAIL: 'Mobile.Detail',
  EDIT: 'Mobile.Edit',
  PICKER: 'Mobile.Picker',
  SEARCH: 'Mobile.Search',
  HOME: 'Mobile.Home',
} as const;

export type ViewType = (typeof ViewTypes)[keyof typeof ViewTypes];

/** A field as a layout names it. */
export interface FieldDefinition {
  readonly name: string;
  readonly selectedDisplayType?: string;
  readonly showLabel?: boolean;
  readonly hidden?: boolean;
  /** May be an expression. */
  readonly rendered?: boolean | string;
  readonly groupName?: string;
  readonly props?: FormFieldProps;
  readonly hasScripts?: boolean;
  /** The place on a card. */
  readonly itemType?: string;
  // The rest is for counters and search results.
  readonly id?: string;
  readonly importance?: string;
  readonly aggregationType?: string;
  readonly childName?: string;
  readonly targetEntity?: string;
  readonly restResourceName?: string;
}

export interface SectionProps {
  /** The style's code: "mstyle" and three digits. */
  readonly template?: string;
  /** The section shows this child collection. */
  readonly childName?: string;
  /** The child collection is edited in the form of its record. */
  readonly isInline?: boolean;
  readonly rendered?: boolean;
  /** The section shows news of the company. */
  readonly lumafact?: unknown;
  readonly name?: string;
  /** The section shows records of this object type. */
  readonly targetEntity?: string;
  /** The section counts. */
  readonly aggregation?: unknown;
  readonly fieldMapping?: FormFieldProps['fieldMapping'];
  /** The cards open nothing. May be an expression. */
  readonly disableDrilldown?: boolean | string;
}

export interface SectionDefinition {
  readonly id?: string;
  readonly props?: SectionProps;
  readonly fields?: readonly FieldDefinition[];
  readonly reportConfigs?: readonly unknown[];
  readonly rendered?: boolean | string;
}

export interface LayoutAction {
  readonly id: string;
  /** An expression. */
  readonly rendered?: string;
}

/** How one view looks to those with certain roles and regions, for records that an expression picks. */
export interface LayoutDefinition {
  readonly id?: string;
  readonly active?: unknown;
  readonly assignedRoles?: readonly string[];
  readonly assignedRegions?: readonly string[];
  readonly expression?: string;
  readonly fieldSets?: readonly SectionDefinition[];
  readonly contextualActions?: readonly LayoutAction[];
}

export interface ViewDefinition {
  readonly type: string;
  readonly layouts: readonly LayoutDefinition[];
}

/** The layouts of an object type, and of the child collections inside it. */
export interface FeatureLayouts {
  readonly icon?: string | undefined;
  readonly views: readonly ViewDefinition[];
  readonly children: ReadonlyMap<string, readonly ViewDefinition[]>;
}

export interface ActionDefinition extends Omit<Action, 'context'> {
  readonly context?: ActionContext;
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

const isView = (value: unknown): value is ViewDefinition =>
  isObject(value) && 'type' in value && 'layouts' in value && Array.isArray(value.layouts);

const isChild = (value: unknown): value is { readonly name: string; readonly views?: readonly unknown[] } =>
  isObject(value) && 'name' in value && typeof value.name === 'string';

const isActionDefinition = (action: Action): action is ActionDefinition =>
  action.context === undefined || isObject(action.context);

export function readFeature({ icon, views = [], children = [] }: Feature): FeatureLayouts {
  return {
    icon,
    views: views.filter(isView),
    children: new Map(children.filter(isChild).map((child) => [child.name, (child.views ?? []).filter(isView)])),
  };
}

export function readActions(actions: readonly Action[] = []): readonly ActionDefinition[] {
  return actions.filter(isActionDefinition);
}
