import { type FieldNode, Kind, valueFromASTUntyped } from 'graphql';
import { type Json, type JsonObject, Refusal } from '../../route.ts';

/** Returns the arguments in order. If a name appears several times, all its conditions must be met. */
export function argumentsOf(field: FieldNode): readonly (readonly [name: string, value: Json])[] {
  return (field.arguments ?? []).map(({ name, value }) => {
    const json = JSON.stringify(valueFromASTUntyped(value));
    if (json === undefined) throw new Refusal(400, `"${name.value}" has no value`);
    return [name.value, JSON.parse(json)];
  });
}

/** Returns the requested fields below a field, or of a whole query. */
export function fieldsOf({ selectionSet }: Pick<FieldNode, 'selectionSet'>): readonly FieldNode[] {
  return (selectionSet?.selections ?? []).map((selection) => {
    if (selection.kind !== Kind.FIELD) throw new Refusal(400, 'Fragments are not supported');
    return selection;
  });
}

/** Returns the answer to each field under its alias, or under its name if it has none. */
export function answerEach(fields: readonly FieldNode[], answer: (field: FieldNode) => Json): JsonObject {
  return Object.fromEntries(fields.map((field) => [(field.alias ?? field.name).value, answer(field)]));
}

/** Returns the fields that a list requests for each of its `nodes`. */
export function nodeFieldsOf(list: FieldNode): readonly FieldNode[] {
  const [nodes, ...others] = fieldsOf(list);
  if (nodes?.name.value === 'nodes' && !nodes.alias && others.length === 0) return fieldsOf(nodes);
  throw new Refusal(400, `${list.name.value} has "nodes" and nothing else`);
}
