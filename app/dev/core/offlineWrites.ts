import { model, offline, services } from 'vkcore';
import { DefaultAppDefinitionProvider } from '../../common/defaultAppDefinitionProvider.ts';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const resource = 'contacts';

async function findContactType(): Promise<model.ShapedTypeDefinition> {
  const provider = await services.MetadataProvider.getInstance();
  const type = await provider.getShapeTypeByViewType(resource, 'detail');
  if (!type) throw new Error(`The definition has no ${resource}`);
  return type;
}

const recordOf = (primaryKey: unknown) =>
  Object.assign(new offline.ObjectDescrip(), { objectType: resource, primaryKey: String(primaryKey), payload: {} });

const writeOf = (row: model.Row) =>
  Object.assign(new offline.PendingTransactionQDescrip(), {
    objectType: resource,
    typeName: row.getDefinition().id,
    modifiedPayload: row.getChanges(),
  });

export const piece: Piece = {
  title: 'Writes without a server',
  render(host) {
    services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
    const name = labelledInput('Contact', 'Niamh Doyle');
    const database = () => offline.PersistenceManager.getInstance();
    host.append(
      make('div', { className: 'workbench-form' }, name.field),
      actionsWithLog({
        Create: async () => {
          const row = new model.Row(await findContactType(), {}, true);
          row.put('ContactName', name.input.value);
          const { primaryKey } = row.getDefinition().typeDefinition;
          return (await database()).createObjectLocally(writeOf(row), recordOf(''), primaryKey, row);
        },
        Find: async () => {
          const found = await (await database()).getObjectsUsingSearchTextAndQParams(name.input.value, 20, [resource]);
          return found.map(({ primaryKey }) => primaryKey);
        },
        'Show pending writes': async () => (await database()).getPendingTransactionQ(),
        'Cancel all': async () => {
          const manager = await database();
          await manager.deleteItemsFromPendingTransactionQ(await manager.getPendingTransactionQ());
        },
      }),
    );
  },
};
