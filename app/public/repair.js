// Replaces damaged files in the browser's HTTP cache. The cache may return them for as long as a year, and without them
// the app can't start. Must not depend on other files.
addEventListener('error', async ({ error }) => {
  // Before the page is loaded, only a file that isn't complete causes this error.
  if (!(error instanceof SyntaxError) || document.readyState === 'complete' || sessionStorage.getItem('repaired'))
    return;
  // Prevents an endless loop if the server itself has damaged files.
  sessionStorage.setItem('repaired', 'true');
  const files = document.querySelectorAll('script[src], link[rel="modulepreload"], link[rel="stylesheet"]');
  await Promise.all([...files].map(({ src, href }) => fetch(src ?? href, { cache: 'reload' })));
  location.reload();
});
