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

/** Child collection that is edited inside the form of its record. */
export const isInline = (section: FieldSetTemplate): section is InlineChildSection => section.kind === 'inlineChild';

/** Returns the input fields of a section. Empty until the form is filled. */
export const formFieldsOf = (section: FieldSetTemplate): readonly FormField[] =>
  section.kind === 'collection' || section.kind === 'inlineChild' ? section.items.filter(isFormField) : [];

/** Fields that are shown below each other, with a title if they belong to a child collection. */
export interface FieldsPart {
  readonly fields: readonly FormField[];
  readonly child: InlineChildSection['child'] | undefined;
}

/** Items of a child collection, shown as cards. */
export interface ItemsPart {
  readonly strip: ChildSection['child'];
  readonly cards: ReadonlyObservable<readonly TemplateItem[]>;
  readonly cardType: string | undefined;
}

/** Fields of a postal address, which depend on the country. */
export interface AddressPart {
  readonly address: readonly FormField[];
}

/** Recurrence of an appointment, for which the screen has special inputs. */
export interface RecurrencePart {
  readonly isRecurrence: true;
}

/** Records of another type, which the form's screen reads separately. */
export interface RelatedPart {
  readonly related: RelatedSection;
}

export type FormPart = FieldsPart | ItemsPart | AddressPart | RecurrencePart | RelatedPart;

/** Whether a field is a flag that describes an address, for example as the main one. */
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

/**
 * Returns the parts of a form in the order of its layout. `childName` is the collection of a child item that has its
 * own form.
 */
export const makeFormParts = (sections: readonly FieldSetTemplate[], childName?: string): readonly FormPart[] =>
  sections.flatMap((section): readonly FormPart[] => {
    if (section.kind === 'child') return [makeItems(section)];
    if (section.kind === 'related') return [{ related: section }];
    if (section.templateType === templateCodes.recurrence) return [{ isRecurrence: true }];
    const fields = formFieldsOf(section);
    if (childName === 'Address') return makeAddress(fields);
    return fields.length > 0 ? [{ fields, child: isInline(section) ? section.child : undefined }] : [];
  });
