import { services } from 'vkcore';

/** Whether the company's application definition contains this object type. */
export async function isKnownType(objectType: string): Promise<boolean> {
  return (await services.MetadataProvider.getInstance()).findType(objectType) !== undefined;
}
