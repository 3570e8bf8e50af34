/** The release that the program ships. */
export const version = '2.11.0-stable.202611261702';
