/**
 * The seeds for tests that draw random numbers. `ROUNDS=20` runs each test with twenty; `SEED=7` begins at the seventh.
 */
export const SEEDS = Array.from(
  { length: Number(process.env.ROUNDS) || 1 },
  (_, round) => (Number(process.env.SEED) || 1) + round,
)
