import type { ListName } from '../lists.ts';

export type AttributeValue = string | number | boolean;

interface AttributeFacts {
  readonly mandatory?: boolean;
  /** False for what only the server writes. */
  readonly updatable?: boolean;
  /** What new records begin with. */
  readonly defaultValue?: AttributeValue;
  /** Whether forms run the scripts for a changed field when it is this one. */
  readonly hasScripts?: boolean;
  /** The display type by which forms let people change it, where that is not the one of pages. */
  readonly editedAs?: string;
  /** Forms edit attributes of one group together. */
  readonly group?: string;
}

interface Choices {
  readonly list: ListName;
  /** The attribute whose value selects a part of the list. */
  readonly dependsOn?: string;
}

/** In a child collection: what marks the main item or the owner, and what the parent repeats of that item. */
type ItemRole = 'primaryFlag' | 'primaryField' | 'ownerFlag' | 'ownerField';

export interface Attribute extends AttributeFacts {
  readonly type: 'string' | 'integer' | 'number' | 'boolean' | 'date' | 'datetime' | 'attachment';
  readonly label: string;
  /** How layouts show it; "none" for what is not for people. */
  readonly display: string;
  readonly properties?: Readonly<Partial<Record<'AttributeType' | 'DISPLAYHEIGHT' | ItemRole, string>>>;
  readonly choices?: Choices;
}

const kind =
  (type: Attribute['type'], display: string, properties?: Attribute['properties']) =>
  (label: string, facts?: AttributeFacts): Attribute => ({
    type,
    label,
    display,
    ...(properties && { properties }),
    ...facts,
  });

/** The key of a record: the own one, or another's. */
export const key = kind('integer', 'none');
export const code = kind('string', 'none');
export const right = kind('boolean', 'none');
export const text = kind('string', 'text');
export const longText = kind('string', 'multiLineText', { DISPLAYHEIGHT: '4' });
export const phone = kind('string', 'phone');
export const mobile = kind('string', 'mobile');
export const email = kind('string', 'email');
export const website = kind('string', 'url');
export const whole = kind('integer', 'number');
export const decimal = kind('number', 'number');
export const amount = kind('number', 'currency', { AttributeType: 'Currency' });
/** From 0 to 100. The server's own type "Percentage" is for fractions. */
export const percent = kind('integer', 'percent');
export const flag = kind('boolean', 'boolean', { AttributeType: 'Checkbox' });
export const date = kind('date', 'date');
export const time = kind('datetime', 'datetime');
export const file = kind('attachment', 'attachment');

/** One of a list of values. */
export const choice = (
  label: string,
  list: ListName,
  facts?: AttributeFacts & Pick<Choices, 'dependsOn'>,
): Attribute => {
  const { dependsOn, ...others } = facts ?? {};
  return { type: 'string', label, display: 'text', choices: { list, ...(dependsOn && { dependsOn }) }, ...others };
};

export const inRole = (role: ItemRole, attribute: Attribute): Attribute => ({
  ...attribute,
  properties: { ...attribute.properties, [role]: 'true' },
});

/** For what the server works out or writes itself. */
export const readOnly = { updatable: false } as const;

export const scripted = { hasScripts: true } as const;
