/*
 * Offers actions that start the core, retry the start, read its switches and sign out. The default
 * definition provider is set while rendering, so it is in place before an action can be pressed.
 * The start and the retry use the same manager, and both describe the session once the manager's
 * promise has resolved.
 */
import { model, security, services, util } from 'vkcore';
import { DefaultAppDefinitionProvider } from '../../common/defaultAppDefinitionProvider.ts';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

/**
 * The optional chaining lets this run without user settings or a cached definition; the fields
 * concerned are then undefined.
 */
function describeSession() {
  const definition = services.MetadataProviderFactory.getCachedAppDefinition();
  return {
    user: services.UserSettingsProvider.getInstance().getLocalUserSettings()?.PartyName,
    definition: definition?.applicationVersion,
    types: definition?.typeLib.types.length,
    offline: util.Utility.isOffline(),
  };
}

export const piece: Piece = {
  title: 'Start of the core',
  render(host) {
    const server = labelledInput('Server', 'crm.shannoncooling.example');
    const name = labelledInput('Name', 'niamh.doyle');
    const password = labelledInput('Password', '', { type: 'password', autocomplete: 'off' });
    services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
    const manager = security.AuthenticationManager.getInstance();
    host.append(
      make('div', { className: 'workbench-form' }, server.field, name.field, password.field),
      actionsWithLog({
        // The inputs are read on each press, so edits count without rendering again. The header
        // follows Basic authentication, base64 of name and password joined by a colon: "a" and "b"
        // give btoa("a:b"), which is "YTpi". btoa throws on characters beyond Latin-1, and the
        // start then fails before any request.
        Start: async () => {
          await manager.bootstrap(
            Object.assign(new model.VKCoreProperties(), {
              host: server.input.value,
              userName: name.input.value,
              authHeaders: { Authorization: `Basic ${btoa(`${name.input.value}:${password.input.value}`)}` },
            }),
          );
          return describeSession();
        },
        'Try again': async () => {
          await manager.retryBootstrap();
          return describeSession();
        },
        // The switches are awaited one after another, so a rejected one ends the action and the
        // later ones aren't asked.
        Switches: async () => ({
          offlineReading: await util.Utility.isOfflineReadEnabled(),
          offlineWriting: await util.Utility.isOfflineWriteEnabled(),
          notifications: await util.Utility.isNotificationFeatureActive(),
          assistant: await util.Utility.isBotEnabled(),
        }),
        'Sign out': () => util.Utility.syncAndFlushAll(),
      }),
    );
  },
};
