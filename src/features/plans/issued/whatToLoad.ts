/** What has happened to a patient's plans, or brings them before the doctor. */
export type Occasion =
  /** The patient's page has opened, under any tab. */
  | 'opened'
  /** The doctor has come back to the page, perhaps from issuing a plan. */
  | 'returned'
  /** The doctor has turned to the plans, has done a task, or looks at them for some time. */
  | 'looking'
  /** The shown plan was changed here. */
  | 'changed'
  /** The patient's tags have changed, which may have brought a project and its plan. */
  | 'tagged'

/** What the server is asked for then. Under another tab the rest waits until the doctor turns to the plans. */
export function whatToLoad(occasion: Occasion, isCurrent: boolean) {
  return {
    /** Those that the patient could be given. */
    recommendations: occasion === 'opened' || occasion === 'returned',
    /** The patient's plans. A project may have brought one, so they are asked for as soon as the page opens. */
    plans: isCurrent || occasion === 'opened',
    /** The shown plan by itself, which may be newer than its entry in the list. */
    shownPlan: isCurrent && occasion === 'changed',
    /** Whether a project's plan should take the place of the shown one, even if that is the same as before. */
    projectPlan: occasion === 'changed' || occasion === 'tagged',
  }
}
