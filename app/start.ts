import { createBrowserPlatform } from 'platform';
import { Runtime } from 'vkcore';
import { watchServer } from './start/serverState.ts';
import { showServer } from './start/view.ts';

const { platform } = new Runtime(await createBrowserPlatform()).start();
const watch = watchServer(platform, (state) => showServer(state, platform.network.state.type));
document.getElementById('start-retry')?.addEventListener('click', () => watch.check());
