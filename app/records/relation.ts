import { unwrap } from 'kxs/kxobservable';
import type { KeyMapping } from '../layout/layoutField.ts';
import type { ChildFacts, RelatedSection } from '../layout/layoutTemplate.ts';
import type { ChildObject, FieldPair, ItemKey } from '../navigation/navigationParameters.ts';

/** What a strip stands for. Its events hand this back. */
export type StripSubject = ChildFacts | RelatedSection['related'];

/** Cards have the value as one to follow. */
type CardKey = Partial<ItemKey> & Pick<ItemKey, 'name'>;

/** The pairs that say both sides. */
export const toPairs = (mapping: readonly KeyMapping[] = []): readonly FieldPair[] =>
  mapping.flatMap(({ sourceKey, targetKey }) => (sourceKey && targetKey ? [{ sourceKey, targetKey }] : []));

/**
 * What other screens and the record's actions are told of a strip, or of one of its cards. The layout's own entry is shared
 * by all records of the type, and so stays as it is.
 */
export function relationOf(subject: StripSubject, itemKey?: CardKey): ChildObject {
  const { name, label, props } = subject;
  return {
    name,
    label,
    props: { ...props, fieldMapping: toPairs(props.fieldMapping) },
    ...('isChild' in subject && {
      isChild: true,
      isAttachmentType: subject.isAttachmentType,
      labelSingular: subject.labelSingular,
    }),
    ...(itemKey && { itemKey: toPlainKey(itemKey) }),
  };
}

export const toPlainKey = ({ name, value }: CardKey): ItemKey => ({ name, value: unwrap(value) });
