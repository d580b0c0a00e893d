/**
 * Built-in attributes with phone numbers and email addresses. Of the others, only custom attributes ("..._c") are
 * recognized by name.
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

const reaches: readonly { readonly kind: ContactKind; readonly part: string; readonly known: ReadonlySet<string> }[] = [
  { kind: 'phone', part: 'phonenumber', known: numberFields },
  { kind: 'mobile', part: 'mobilenumber', known: numberFields },
  { kind: 'email', part: 'email', known: emailFields },
];

/** Returns the kind of contact detail in a field, judging by its name. */
export function findContactKind(name: string): ContactKind | undefined {
  const lower = name.toLowerCase();
  return reaches.find(({ part, known }) => lower.includes(part) && (known.has(name) || lower.endsWith('_c')))?.kind;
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

/** Returns the mark that a flag stands for, judging by the attribute's name. */
export function findMark(attributeName: string): 'owner' | 'primary' | 'critical' | undefined {
  return Object.hasOwn(flags, attributeName) ? flags[attributeName] : undefined;
}
