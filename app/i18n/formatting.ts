/** What stands for flags. On a card, the yes alone would say nothing. */
export const formatting = {
  labels: {
    Critical: 'Critical',
    Owner: 'Owner',
    PRIMARY_OF: 'Primary {0}',
    EXTERNAL_OF: 'External {0}',
    NO: 'No',
    YES: 'Yes',
  },
};
