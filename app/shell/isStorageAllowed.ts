/** Whether the browser lets the app store any data. */
export function isStorageAllowed(): boolean {
  try {
    return localStorage.length >= 0 && sessionStorage.length >= 0;
  } catch {
    return false;
  }
}
