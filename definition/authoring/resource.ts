import type { ActionId } from '../actions.ts';
import { type Attribute, code, hiddenFlag, readOnly, time } from './attributes.ts';
import type { Card } from './card.ts';

export type Labels = readonly [one: string, many: string];

/** Attributes that the server adds to every record. */
const serverAttributes = {
  CreationDate: time('Created', readOnly),
  LastUpdateDate: time('Last changed', readOnly),
  UpdateFlag: hiddenFlag('May be changed', { ...readOnly, defaultValue: true }),
  DeleteFlag: hiddenFlag('May be deleted', { ...readOnly, defaultValue: true }),
};

/** Identifies a write whose response was lost. */
const conflictId = { ConflictId: code('Id of the write') };

type CommonAttribute = keyof typeof serverAttributes | keyof typeof conflictId;

/** An attribute of this record, and the corresponding attribute of the other record. */
export interface KeyPair {
  readonly sourceKey: string;
  readonly targetKey: string;
}

/** Field that users fill in by picking a record, and the attributes that are copied from it. */
export interface Selector {
  readonly targetEntity: string;
  /** Users pick the record from a tree. */
  readonly hierarchical: true;
  /** Appearance of the field. */
  readonly selectorStyleType: string;
  readonly fieldMapping: readonly KeyPair[];
  /** Attributes that are copied as suggestions, which users can change. */
  readonly proposed?: readonly KeyPair[];
}

/** Child collection of a resource. */
export interface Collection<Name extends string = string> {
  readonly labels: Labels;
  readonly key: Name;
  readonly attributes: Readonly<Record<Name, Attribute>>;
  readonly card: Card;
  /**
   * Selectors by the attribute that shows the picked record. Forms have no fields for the other attributes that a
   * selector fills in.
   */
  readonly selectors?: Readonly<Record<string, Selector>>;
  /** Actions on items, in addition to editing and deleting, with expressions that decide for which items they exist. */
  readonly actions?: Readonly<Partial<Record<ActionId, string>>>;
}

/** Records that the server offers at one URL. */
export interface Resource<Name extends string = string> {
  readonly name: string;
  readonly labels: Labels;
  readonly key: Name;
  /** Second key, whose values are the same on every server. */
  readonly alternateKey?: Name;
  readonly attributes: Readonly<Record<Name, Attribute>>;
  readonly children: Readonly<Record<string, Collection>>;
  /** Whether users can create, change and delete records. */
  readonly isWritable: boolean;
  /** Named queries that only the server can run, with the attributes that they need. */
  readonly finders: Readonly<Record<string, readonly Name[]>>;
  /** Names of the server's methods for a record, in addition to reading and writing. */
  readonly methods?: readonly string[];
}

type ResourceFacts<Name extends string> = Pick<Resource<Name>, 'labels' | 'attributes'> &
  Pick<Resource<NoInfer<Name>>, 'key'> &
  Partial<Pick<Resource<NoInfer<Name>>, 'alternateKey' | 'children' | 'isWritable' | 'finders' | 'methods'>>;

export function collection<Name extends string>(facts: {
  readonly labels: Labels;
  readonly key: NoInfer<Name>;
  readonly attributes: Readonly<Record<Name, Attribute>>;
  readonly card: Card<NoInfer<Name>>;
  readonly selectors?: Readonly<Record<string, Selector>>;
  readonly actions?: NonNullable<Collection['actions']>;
}): Collection<Name | keyof typeof conflictId> {
  return { ...facts, attributes: { ...facts.attributes, ...conflictId } };
}

export function resource<Name extends string>(
  name: string,
  { attributes, isWritable = true, children = {}, finders, ...facts }: ResourceFacts<Name>,
): Resource<Name | CommonAttribute> {
  return {
    name,
    ...facts,
    attributes: { ...attributes, ...serverAttributes, ...conflictId },
    children,
    isWritable,
    finders: finders ?? {},
  };
}
