import { createBrowserPlatform } from 'platform';
import { security, services, startCore } from 'vkcore';
import { LoginService } from './auth/loginService.ts';
import { DefaultAppDefinitionProvider } from './common/defaultAppDefinitionProvider.ts';
import { showLogin } from './screens/login/index.ts';

startCore(await createBrowserPlatform({ gateway: '/gateway/' }));
services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);

/** The name of who has signed in, once the app knows all that it needs of him. */
async function enter(): Promise<string | undefined> {
  await security.AuthenticationManager.getInstance().bootstrap(await LoginService.getInstance().getCoreProperties());
  return services.UserSettingsProvider.getInstance().getLocalUserSettings()?.PartyName;
}

const body = document.getElementById('globalBody') ?? document.body;
const endLogin = showLogin(body);
body.addEventListener('loginComplete', async () => {
  const text = await enter().then(
    (name) => `Signed in as ${name}`,
    () => 'The app could not start. Load this page again.',
  );
  endLogin();
  body.append(Object.assign(document.createElement('h1'), { textContent: text }));
});
