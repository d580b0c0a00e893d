/**
 * Built-in attributes that contain phone numbers and email addresses. Custom attributes ("..._c") are recognized by a
 * part of their names instead.
 */
const numberFields: ReadonlySet<string> = new Set([
  'AssistantPhoneNumber',
  'FormattedPhoneNumber',
  'HomePhoneNumber',
  'MobileNumber',
  'OverallPrimaryFormattedPhoneNumber',
  'PhoneNumber',
  'PrimaryContactMobileNumber',
  'PrimaryContactPhoneNumber',
  'PrimaryPhoneNumber',
  'WorkPhoneNumber',
]);
const emailFields: ReadonlySet<string> = new Set([
  'ContactEmail',
  'EmailAddress',
  'PrimaryContactEmail',
  'PrimaryContactEmailAddress',
  'PrimaryEmail',
  'PrimaryEmailAddress',
]);

type ContactKind = 'phone' | 'mobile' | 'email';

const contactKinds: readonly {
  readonly kind: ContactKind;
  readonly namePart: string;
  readonly builtInFields: ReadonlySet<string>;
}[] = [
  { kind: 'phone', namePart: 'phonenumber', builtInFields: numberFields },
  { kind: 'mobile', namePart: 'mobilenumber', builtInFields: numberFields },
  { kind: 'email', namePart: 'email', builtInFields: emailFields },
];

/** Returns the kind of contact detail in a field, judging by its name. */
export function findContactKind(name: string): ContactKind | undefined {
  const lower = name.toLowerCase();
  return contactKinds.find(
    ({ namePart, builtInFields }) => lower.includes(namePart) && (builtInFields.has(name) || lower.endsWith('_c')),
  )?.kind;
}

const flags: Readonly<Record<string, 'owner' | 'primary' | 'critical' | undefined>> = {
  CriticalFlag: 'critical',
  OwnerFlag: 'owner',
  OwnerIndicator: 'owner',
  PrimaryAssigneeFlag: 'owner',
  PrimaryContactFlag: 'primary',
  PrimaryFlag: 'primary',
  PrimaryFlg: 'primary',
};

/** Returns the mark that is shown if a flag is set, judging by the flag's name. */
export function findMark(attributeName: string): 'owner' | 'primary' | 'critical' | undefined {
  return Object.hasOwn(flags, attributeName) ? flags[attributeName] : undefined;
}
