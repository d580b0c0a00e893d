import type { FormField } from '../../layout/layoutField.ts';
import type { FieldSetTemplate, InlineChildSection } from '../../layout/layoutTemplate.ts';
import { isFormField } from '../../templates/fillForm.ts';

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

export type FormPart = FieldsPart;

/** What a form shows, in the order of its layout. */
export const makeFormParts = (sections: readonly FieldSetTemplate[]): readonly FormPart[] =>
  sections.flatMap((section): readonly FormPart[] => {
    const fields = formFieldsOf(section);
    return fields.length > 0 ? [{ fields, child: isInline(section) ? section.child : undefined }] : [];
  });
