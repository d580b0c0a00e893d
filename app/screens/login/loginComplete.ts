/** Tells the app that somebody has signed in. */
export function raiseLoginComplete(): void {
  document.getElementById('globalBody')?.dispatchEvent(new CustomEvent('loginComplete', { bubbles: true }));
}
