import { unwrap } from 'kxs/kxobservable';
import type { KeyMapping } from '../layout/layoutField.ts';
import type { ChildFacts, RelatedSection } from '../layout/layoutTemplate.ts';
import type { ChildObject, FieldPair, ItemKey } from '../shell/navigationParameters.ts';

/** Child collection or related list that a strip displays. The strip's events contain it. */
export type StripSubject = ChildFacts | RelatedSection['related'];

/** Key of a card. Its value may be observable. */
type CardKey = Partial<ItemKey> & Pick<ItemKey, 'name'>;

/** Returns the pairs in which both keys are set. */
export const toPairs = (mapping: readonly KeyMapping[] = []): readonly FieldPair[] =>
  mapping.flatMap(({ sourceKey, targetKey }) => (sourceKey && targetKey ? [{ sourceKey, targetKey }] : []));

/**
 * Describes a strip, or one of its cards, for other screens and for the record's actions. Returns a copy, because all
 * records of the type share the layout's own object.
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
