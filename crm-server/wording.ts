/** How keys and addresses stand on the line, where that is not how the services know them. */
export interface Wording {
  /** From the JSON of an answer. */
  tell(text: string): string;
  /** From a path, a parameter or the JSON of a request. */
  hear(text: string): string;
}

/** All keys that this server gives out have 15 digits. */
const key = '30[01]\\d{12}\\b';

const textBefore = 'No #7/8? ';
const inAddresses = encodeURIComponent(textBefore);

export const wordings = {
  /** Of 18 digits: as a number of JavaScript, each would be the same as its neighbours. */
  'long-keys': {
    tell: (text) => text.replace(new RegExp(`\\b(?=${key})`, 'g'), '987'),
    hear: (text) => text.replace(new RegExp(`\\b987(?=${key})`, 'g'), ''),
  },
  /** Texts that no address can hold as they are. */
  'text-keys': {
    tell: (text) =>
      text
        .replace(new RegExp(`(?<=[:,[])${key}`, 'g'), '"$&"')
        .replace(new RegExp(`(?<=")${key}`, 'g'), `${textBefore}$&`)
        .replace(new RegExp(`(?<=/)${key}`, 'g'), `${inAddresses}$&`),
    hear: (text) => text.replaceAll(textBefore, '').replaceAll(inAddresses, ''),
  },
  /** Links name the version and the port, which callers need not. */
  'full-links': {
    tell: (text) =>
      text
        .replaceAll('/crmRestApi/resources/latest', '/crmRestApi/resources/11.13.18.05')
        .replace(/"https:\/\/([^/:"]+)\/crmRestApi/g, '"https://$1:443/crmRestApi'),
    hear: (text) => text.replaceAll('/crmRestApi/resources/11.13.18.05', '/crmRestApi/resources/latest'),
  },
} satisfies Readonly<Record<string, Wording>>;
