import type { ListName } from '../lists.ts';

export type AttributeValue = string | number | boolean;

interface AttributeFacts {
  readonly mandatory?: boolean;
  /** False if only the server writes the attribute. */
  readonly updatable?: boolean;
  /** Initial value in new records. */
  readonly defaultValue?: AttributeValue;
  /** Whether forms run the scripts for changed fields when this attribute changes. */
  readonly hasScripts?: boolean;
  /** Whether forms hide the attribute until a script shows it. */
  readonly isShownByScript?: boolean;
  /** Display type in forms, if it differs from `display`. Without it, forms omit read-only attributes. */
  readonly editedAs?: string;
  /** Forms edit attributes of one group together. */
  readonly group?: string;
}

interface Choices {
  readonly list: ListName;
  /** Attribute whose value selects a part of the list. */
  readonly dependsOn?: string;
}

/**
 * Roles of attributes in a child collection: flags for the primary item and for the owner, and the attributes that the
 * parent record copies from those items.
 */
type ItemRole = 'primaryFlag' | 'primaryField' | 'ownerFlag' | 'ownerField';

export interface Attribute extends AttributeFacts {
  readonly type: 'string' | 'integer' | 'number' | 'boolean' | 'date' | 'datetime' | 'attachment';
  readonly label: string;
  /** Display type in layouts. "none" hides the attribute from users. */
  readonly display: string;
  readonly properties?: Readonly<Partial<Record<'AttributeType' | 'DISPLAYHEIGHT' | ItemRole, string>>>;
  readonly choices?: Choices;
}

const attributeCreator =
  (type: Attribute['type'], display: string, properties?: Attribute['properties']) =>
  (label: string, facts?: AttributeFacts): Attribute => ({
    type,
    label,
    display,
    ...(properties && { properties }),
    ...facts,
  });

/** Key of the record itself, or of another record. */
export const key = attributeCreator('integer', 'none');
export const code = attributeCreator('string', 'none');
export const hiddenFlag = attributeCreator('boolean', 'none');
export const hiddenNumber = attributeCreator('number', 'none');
export const text = attributeCreator('string', 'text');
export const longText = attributeCreator('string', 'multiLineText', { DISPLAYHEIGHT: '4' });
export const phone = attributeCreator('string', 'phone');
export const mobile = attributeCreator('string', 'mobile');
export const email = attributeCreator('string', 'email');
export const website = attributeCreator('string', 'url');
export const integer = attributeCreator('integer', 'number');
export const decimal = attributeCreator('number', 'number');
export const amount = attributeCreator('number', 'currency', { AttributeType: 'Currency' });
/** From 0 to 100. The server's own type "Percentage" is for fractions. */
export const percent = attributeCreator('integer', 'percent');
export const flag = attributeCreator('boolean', 'boolean', { AttributeType: 'Checkbox' });
export const date = attributeCreator('date', 'date');
export const time = attributeCreator('datetime', 'datetime');
export const file = attributeCreator('attachment', 'attachment');

/** Creates an attribute whose values come from a list. */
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

/** For attributes that the server calculates or writes itself. */
export const readOnly = { updatable: false } as const;

/**
 * "RECORDS_RESOURCE" if the record is the user's own or shared with them. Phones need it to find these records offline,
 * including new ones.
 */
export const recordSet = code('Record set', { ...readOnly, defaultValue: 'RECORDS_RESOURCE' });

export const scripted = { hasScripts: true } as const;
