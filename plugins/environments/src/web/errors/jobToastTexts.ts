/** What is said of one change, from its start to its end. */
export interface JobToastTexts {
  /**
   * Title and description while the change runs. The success pair or the error title later takes
   * their place in the same toast, since useJobToasts shows all three under one id.
   */
  loading: string;
  loadingDescription: string;
  success: string;
  successDescription: string;
  /**
   * Title only. The text below it is what readCondaError makes of the failure, with errorFallback
   * as its last resort.
   */
  errorTitle: string;
  /** For a failure that is none of conda's. */
  errorFallback: string;
}

/**
 * Exactly 1 takes the singular, so 0 reads “0 packages”.
 */
export const packageCountText = (count: number): string => `${count} ${count === 1 ? 'package' : 'packages'}`;

export const createToastTexts = (name: string): JobToastTexts => ({
  loading: `Creating ${name}…`,
  loadingDescription: 'Resolving dependencies and installing packages.',
  success: `${name} created`,
  successDescription: 'The environment is ready to use.',
  errorTitle: `Could not create ${name}`,
  errorFallback: 'Could not create the environment.',
});

/**
 * The import dialog passes the typed name or, when that is blank, the name of the file, so a title
 * can read “Creating environment.yml…”.
 */
export const createFromFileToastTexts = (name: string): JobToastTexts => ({
  ...createToastTexts(name),
  errorFallback: 'Could not create the environment from the file.',
});

export const deleteToastTexts = (name: string): JobToastTexts => ({
  loading: `Deleting ${name}…`,
  loadingDescription: 'Removing the environment and all its packages.',
  success: `${name} deleted`,
  successDescription: 'The environment has been removed.',
  errorTitle: `Could not delete ${name}`,
  errorFallback: 'Could not delete the environment.',
});

/**
 * The count is worded by packageCountText: for 1 the title reads “Installing 1 package…”, for 3
 * “Installing 3 packages…”.
 */
export const installToastTexts = (environment: string, count: number): JobToastTexts => ({
  loading: `Installing ${packageCountText(count)}…`,
  loadingDescription: `Resolving dependencies for ${environment}.`,
  success: 'Packages installed',
  successDescription: `${packageCountText(count)} installed in ${environment}.`,
  errorTitle: 'Could not install packages',
  errorFallback: 'Could not install the selected packages.',
});

export const updateToastTexts = (environment: string, count: number): JobToastTexts => ({
  loading: `Updating ${packageCountText(count)}…`,
  loadingDescription: `Resolving dependencies for ${environment}.`,
  success: 'Packages updated',
  successDescription: `${packageCountText(count)} updated in ${environment}.`,
  errorTitle: 'Could not update packages',
  errorFallback: 'Could not update the selected packages.',
});

/**
 * The environment is the source and backup the name of its clone. The loading text promises an
 * update afterwards, so these texts fit a backup that comes first.
 */
export const backupToastTexts = (environment: string, backup: string): JobToastTexts => ({
  loading: `Backing up ${environment}…`,
  loadingDescription: `Cloning to ${backup} before updating.`,
  success: `${environment} backed up`,
  successDescription: `Saved as ${backup}.`,
  errorTitle: `Could not back up ${environment}`,
  errorFallback: 'Could not back up the environment.',
});
