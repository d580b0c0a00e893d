/*
 * Looks up the shape of a resource for its list or detail view, and the named queries that these
 * shapes hold. Each call goes through the metadata provider, so nothing is kept here.
 */
import { Constants } from '../constants/index.ts';
import type { Query } from '../model/query.ts';
import type { ShapedTypeDefinition } from '../model/shapedTypeDefinition.ts';
import { MetadataProvider } from './metadataProvider.ts';

type OptionalPromise<T> = Promise<T | undefined>;

async function getShape(resource: string, view: string): OptionalPromise<ShapedTypeDefinition> {
  return (await MetadataProvider.getInstance()).findShape(resource, view);
}

/** Returns the shape for lists of a type. */
export const getShapeDef = (resource: string) => getShape(resource, Constants.LIST_VIEW);

export const getDetailShapeDef = (resource: string) => getShape(resource, Constants.DETAIL_VIEW);

/**
 * Undefined if the resource has no list shape, and also if that shape has no query of this name.
 */
export async function getListQuery(resource: string, name: string): OptionalPromise<Query> {
  return (await getShapeDef(resource))?.queries.get(name);
}

export async function getDetailQuery(resource: string, name: string): OptionalPromise<Query> {
  return (await getDetailShapeDef(resource))?.queries.get(name);
}
