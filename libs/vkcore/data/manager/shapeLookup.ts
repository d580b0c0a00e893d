/*
 * Looks up a type in the metadata and picks its shape for a view, or rejects with an error that
 * names both.
 */
import { Constants } from '../../constants/index.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { logged } from '../../log/attempts.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';

const isForDetails = ({ viewType }: ShapedTypeDefinition) => viewType === Constants.DETAIL_VIEW;

/** Returns the fields, children and queries of a type that a view uses. Rejects if the view has no shape. */
export const getShapedDefinition = (resource: string, viewType: string): Promise<ShapedTypeDefinition> =>
  logged(`Cannot find type ${resource}`, async () => {
    const type = (await MetadataProvider.getInstance()).findType(resource);
    // An unknown type gives an empty list, and so the same error as a missing shape.
    const shapes = [...(type?.shapeTypes.values() ?? [])];
    // An exact match takes the first shape. Only the edit view has a substitute, which is the last
    // details shape.
    const shape =
      shapes.find((candidate) => candidate.viewType === viewType) ??
      (viewType === Constants.EDIT_VEIW ? shapes.findLast(isForDetails) : undefined);
    if (shape) return shape;
    const message = `resource: ${resource} viewType: ${viewType}`;
    throw new VKCoreError(VKCoreErrorCode.UNABLE_TO_GET_SHAPETYPE_DEF, message);
  });
