/** Base64 of the text in UTF-8, as the server sends long texts and files. */
export const encodeText = (text: string): string => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
