/** How the blocks of the welcome page arrive, one after the other. */
export const onboardingEntrance = (delay: number) => ({
  initial: { opacity: 0, y: 12, filter: 'blur(6px)' },
  animate: { opacity: 1, y: 0, filter: 'blur(0px)' },
  transition: { duration: 0.6, ease: [0.16, 1, 0.3, 1] as const, delay },
});
