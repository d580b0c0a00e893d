import { computed, type ReadonlyObservable } from 'kxs/kxobservable';
import type { FormField } from '../../layout/layoutField.ts';
import type {
  ChildSection,
  FieldSetTemplate,
  InlineChildSection,
  RelatedSection,
} from '../../layout/layoutTemplate.ts';
import { templateCodes } from '../../layout/templateCodes.ts';
import { isFormField } from '../../templates/fill/fillForm.ts';
import { isTemplateItem, type TemplateItem } from '../../templates/templateItem.ts';

/** A child collection that is edited inside the form of its record. */
export const isInline = (section: FieldSetTemplate): section is InlineChildSection => section.kind === 'inlineChild';

/** The fields of a section that people fill in. None before the form is filled. */
export const formFieldsOf = (section: FieldSetTemplate): readonly FormField[] =>
  section.kind === 'collection' || section.kind === 'inlineChild' ? section.items.filter(isFormField) : [];

/** Fields that are shown below each other, under a title if they belong to a child collection. */
export interface FieldsPart {
  readonly fields: readonly FormField[];
  readonly child: InlineChildSection['child'] | undefined;
}

/** The items of a child collection as cards. */
export interface ItemsPart {
  readonly strip: ChildSection['child'];
  readonly cards: ReadonlyObservable<readonly TemplateItem[]>;
  readonly cardType: string | undefined;
}

/** What a letter says, and so depends on the country. */
export interface AddressPart {
  readonly address: readonly FormField[];
}

/** How an appointment recurs, which its screen asks for in a way of its own. */
export interface RecurrencePart {
  readonly isRecurrence: true;
}

/** Records of another type, which the form's screen reads by themselves. */
export interface RelatedPart {
  readonly related: RelatedSection;
}

export type FormPart = FieldsPart | ItemsPart | AddressPart | RecurrencePart | RelatedPart;

/** Say something of an address, such as that it is the main one. */
const isFlag = ({ rawDisplayType }: FormField) => rawDisplayType === 'boolean' || rawDisplayType === 'primary';

const makeAddress = (fields: readonly FormField[]): readonly FormPart[] => [
  { address: fields.filter((field) => !isFlag(field)) },
  { fields: fields.filter(isFlag), child: undefined },
];

const makeItems = ({ child, items, templateType }: ChildSection): ItemsPart => ({
  strip: child,
  cards: computed(() => (items?.value ?? []).filter(isTemplateItem)),
  cardType: templateType,
});

/** What a form shows, in the order of its layout. `childName` names the collection whose item is edited by itself. */
export const makeFormParts = (sections: readonly FieldSetTemplate[], childName?: string): readonly FormPart[] =>
  sections.flatMap((section): readonly FormPart[] => {
    if (section.kind === 'child') return [makeItems(section)];
    if (section.kind === 'related') return [{ related: section }];
    if (section.templateType === templateCodes.recurrence) return [{ isRecurrence: true }];
    const fields = formFieldsOf(section);
    if (childName === 'Address') return makeAddress(fields);
    return fields.length > 0 ? [{ fields, child: isInline(section) ? section.child : undefined }] : [];
  });
