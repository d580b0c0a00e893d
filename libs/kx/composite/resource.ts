/** Something that a composite is made of, as it is or in a record. */
export type Resource<T> = T | { readonly inline: T };

/** `key` says in the message which part of the composite's descriptor it was. */
export function readResource<T>(tag: string, key: string, resource: Resource<T>): T {
  if (isRecordWith(resource, 'promise')) {
    throw new Error(
      `Error while registering ${tag}. The resource type for descriptor key '${key}' is no longer supported. ` +
        'The resource should be passed directly as the value instead.',
    );
  }
  return isInline(resource) ? resource.inline : resource;
}

function isInline<T>(resource: Resource<T>): resource is { readonly inline: T } {
  return isRecordWith(resource, 'inline');
}

function isRecordWith(value: unknown, member: string): boolean {
  return typeof value === 'object' && value !== null && Object.hasOwn(value, member);
}
