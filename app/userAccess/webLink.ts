const marker = /\{\{user\.(\w+)\}\}/;

/**
 * The address of a web link for one user: a parameter that holds a marker such as "{{user.PartyId}}" becomes that field
 * of the user's settings, or "null" when it is empty. The rest stays as it was written. Fails when it is no address.
 */
export function fillWebLink(link: string, fieldOfUser: (name: string) => string | undefined): string {
  const url = new URL(link);
  const parameters = url.search.slice(1).split('&');
  url.search = parameters
    .map((parameter) => {
      const [[name, value] = []] = new URLSearchParams(parameter);
      const field = marker.exec(value ?? '')?.[1];
      return name === undefined || field === undefined
        ? parameter
        : new URLSearchParams({ [name]: fieldOfUser(field) || 'null' }).toString();
    })
    .join('&');
  return url.href;
}
