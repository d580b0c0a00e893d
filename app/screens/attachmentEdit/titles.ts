const maxNameLength = 45;

const untilFirstDot = (fileName: string) => /^[^.]+/.exec(fileName)?.[0] ?? fileName;

function readableNameOf(address: string): string {
  const name = address.slice(address.lastIndexOf('/') + 1);
  try {
    return decodeURIComponent(name);
  } catch {
    // The user typed an address that isn't encoded correctly.
    return name;
  }
}

/** Returns the default title of an attachment: the name of the chosen file, or a name derived from the address. */
export function proposeTitle(address: string, fileName: string | undefined, now = new Date()): string {
  if (fileName) return untilFirstDot(fileName);
  if (!address.includes('/')) return address;
  const name = readableNameOf(address);
  return `${name.length > maxNameLength ? 'File' : name}_${now.toISOString()}`;
}
