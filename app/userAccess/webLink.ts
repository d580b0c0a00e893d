const userFieldMarker = /\{\{user\.(\w+)\}\}/;

/**
 * Returns the URL of a web link for a user. Parameters with a marker such as "{{user.PartyId}}" get the value of that
 * field in the user's settings, or "null" if it's empty. The rest of the link stays unchanged. Throws if the link isn't
 * a URL.
 */
export function fillWebLink(link: string, readUserField: (name: string) => string | undefined): string {
  const url = new URL(link);
  const parameters = url.search.slice(1).split('&');
  url.search = parameters
    .map((parameter) => {
      const [[name, value] = []] = new URLSearchParams(parameter);
      const field = userFieldMarker.exec(value ?? '')?.[1];
      return name === undefined || field === undefined
        ? parameter
        : new URLSearchParams({ [name]: readUserField(field) || 'null' }).toString();
    })
    .join('&');
  return url.href;
}
