/** The main window's name in the memory of places, and its size until it has one there. */
export const mainWindow = { rememberAs: 'main', width: 1280, height: 860 };
