import { Row } from '../../model/row.ts';
import { EntityFieldMappingWrapper } from './entityFieldMappingWrapper.ts';
import { ScriptChildRowWrapper } from './scriptChildRowWrapper.ts';
import { ScriptRowWrapper } from './scriptRowWrapper.ts';

/** Copies data between records. Scripts may pass anything, so unsuitable arguments are ignored. */
export const EntityMappingHelper = {
  /** Makes the target refer to the same record as the source. */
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

  /**
   * Copies the attributes with these names. "child.attribute" copies the child items that the target doesn't have yet,
   * comparing them by that attribute.
   */
  clone(source: unknown, target: unknown, names: readonly string[]): void {
    if (!(source instanceof ScriptRowWrapper && target instanceof ScriptRowWrapper)) return;
    Row.clone(source.getRow(), target.getRow(), names);
  },
} as const;
