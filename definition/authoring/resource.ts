import { type Attribute, code, readOnly, right, time } from './attributes.ts';
import type { Card } from './card.ts';

export type Labels = readonly [one: string, many: string];

/** What the server keeps with every record. */
const ownFacts = {
  CreationDate: time('Created', readOnly),
  LastUpdateDate: time('Last changed', readOnly),
  UpdateFlag: right('May be changed', { ...readOnly, defaultValue: true }),
  DeleteFlag: right('May be deleted', { ...readOnly, defaultValue: true }),
};

/** By it a write is known again whose answer was lost. */
const conflictId = { ConflictId: code('Id of the write') };

type OwnFact = keyof typeof ownFacts | keyof typeof conflictId;

/** An attribute of the record at hand, and the one of the other record that it goes with. */
export interface KeyPair {
  readonly sourceKey: string;
  readonly targetKey: string;
}

/** A field that is filled by picking something, and what of that goes where. */
export interface Selector {
  readonly targetEntity: string;
  /** Picked from a tree. */
  readonly hierarchical: true;
  /** How the field looks. */
  readonly selectorStyleType: string;
  readonly fieldMapping: readonly KeyPair[];
  /** What the pick proposes for fields that people go on to fill in. */
  readonly proposed?: readonly KeyPair[];
}

/** Records that belong to one record of a resource. */
export interface Collection<Name extends string = string> {
  readonly labels: Labels;
  readonly key: Name;
  readonly attributes: Readonly<Record<Name, Attribute>>;
  readonly card: Card;
  /** By the attribute that shows the pick. Forms have no other fields for what it fills. */
  readonly selectors?: Readonly<Record<string, Selector>>;
}

/** What the server offers under one address. */
export interface Resource<Name extends string = string> {
  readonly name: string;
  readonly labels: Labels;
  readonly key: Name;
  /** Tells records apart too, and is the same on every server. */
  readonly alternateKey?: Name;
  readonly attributes: Readonly<Record<Name, Attribute>>;
  readonly children: Readonly<Record<string, Collection>>;
  /** Whether users can create, change and delete records. */
  readonly isWritable: boolean;
  /** Named questions that only the server answers, with the attributes that they ask for. */
  readonly finders: Readonly<Record<string, readonly Name[]>>;
  /** Names of what the server can do with a record beside reading and writing it. */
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
}): Collection<Name | keyof typeof conflictId> {
  return { ...facts, attributes: { ...facts.attributes, ...conflictId } };
}

export function resource<Name extends string>(
  name: string,
  { attributes, isWritable = true, children = {}, finders, ...facts }: ResourceFacts<Name>,
): Resource<Name | OwnFact> {
  return {
    name,
    ...facts,
    attributes: { ...attributes, ...ownFacts, ...conflictId },
    children,
    isWritable,
    finders: finders ?? {},
  };
}
