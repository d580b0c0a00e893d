/**
 * Declares functions for values that the app fills in. Each proposal follows its source, for example the account of the
 * chosen contact, until the user enters another value. "Proposed" and the name of an attribute contain the value that the
 * app has proposed for it. Only forms use these attributes. The server doesn't know them.
 */
export const declareProposals = `
  const isSame = (one, other) => String(one ?? '') === String(other ?? '');
  const propose = (name, value) => {
    row.setColumn(name, value);
    row.setColumn('Proposed' + name, value);
  };
  // Returns false if the user has entered the value. The default of an attribute also counts as a proposal.
  const canPropose = (name, defaultValue) =>
    isSame(row.getColumn(name), row.getColumn('Proposed' + name) ?? defaultValue);`;
