const longestName = 45;

const untilFirstDot = (fileName: string) => /^[^.]+/.exec(fileName)?.[0] ?? fileName;

function readableNameOf(address: string): string {
  const name = address.slice(address.lastIndexOf('/') + 1);
  try {
    return decodeURIComponent(name);
  } catch {
    // Typed by a person.
    return name;
  }
}

/** What an attachment is called unless the user says otherwise: after the file that was picked, or the address it has. */
export function proposeTitle(address: string, fileName: string | undefined, now = new Date()): string {
  if (fileName) return untilFirstDot(fileName);
  if (!address.includes('/')) return address;
  const name = readableNameOf(address);
  return `${name.length > longestName ? 'File' : name}_${now.toISOString()}`;
}
