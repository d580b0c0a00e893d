import { Row } from '../../model/row.ts';
import { EntityFieldMappingWrapper } from './entityFieldMappingWrapper.ts';
import { ScriptChildRowWrapper } from './scriptChildRowWrapper.ts';
import { ScriptRowWrapper } from './scriptRowWrapper.ts';

/** Copies between records. What a script passes may be anything: without the records nothing happens. */
export const EntityMappingHelper = {
  /** Lets the target name the record that the source names. */
  applyEntityMappings(source: unknown, target: unknown, targetResource: string, mappings: unknown): void {
    if (!(source instanceof ScriptRowWrapper && mappings instanceof EntityFieldMappingWrapper)) return;
    if (!(target instanceof ScriptRowWrapper || target instanceof ScriptChildRowWrapper)) return;
    const from = mappings.getMappingForResource(source.getResourceName());
    const to = mappings.getMappingForResource(targetResource);
    const id = from && source.getColumn(from.id);
    if (!from || !to || !id) return;
    target.setColumn(to.id, id);
    target.setColumn(to.name, source.getColumn(from.name));
  },

  /** Copies the attributes of these names, and the items of "child.attribute". */
  clone(source: unknown, target: unknown, names: readonly string[]): void {
    if (!(source instanceof ScriptRowWrapper && target instanceof ScriptRowWrapper)) return;
    Row.clone(source.getRow(), target.getRow(), names);
  },
} as const;
