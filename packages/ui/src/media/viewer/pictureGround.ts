/** Black, grey and white lines on a transparent ground are seen on these, in each theme. */
const LIGHT_SQUARES = 'repeating-conic-gradient(#dcdcdc 0 25%, #cacaca 0 50%)';

/** The background of a picture: it may have none of its own. */
export const pictureGround = (squareSize = '16px'): string =>
  `${LIGHT_SQUARES} 0 0 / ${squareSize} ${squareSize} padding-box`;
