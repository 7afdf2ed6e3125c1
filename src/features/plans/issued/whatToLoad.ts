/** Why the plan tab loads data. */
export type Occasion =
  /** The patient's page has opened, under any tab. */
  | 'opened'
  /** The doctor has come back to the page, perhaps from issuing a plan. */
  | 'returned'
  /** The doctor has opened the plan tab, has done a task, or has had the page open for some time. */
  | 'looking'
  /** The shown plan was changed here. */
  | 'changed'
  /** The patient's tags have changed, which may have brought a project and its plan. */
  | 'tagged'

/** What to load on an occasion. While another tab is current, the rest waits until the doctor opens the plan tab. */
export function whatToLoad(occasion: Occasion, isCurrent: boolean) {
  return {
    /** Whether to load the plans that are recommended for the patient. */
    recommendations: occasion === 'opened' || occasion === 'returned',
    /**
     * Whether to load the list of the patient's plans. It loads with the page, under any tab, since a research project
     * may have added a plan.
     */
    plans: isCurrent || occasion === 'opened',
    /** Whether to load the shown plan by itself, since the server may have a newer version of it than the list has. */
    shownPlan: isCurrent && occasion === 'changed',
    /** Whether to look for a research project's plan and offer it, even if the shown plan has not changed. */
    projectPlan: occasion === 'changed' || occasion === 'tagged',
  }
}
