// The features that the person can switch off, in the order in which the settings show them.

export const FEATURE_IDS = ['estudio', 'scrapper'] as const
export type FeatureId = (typeof FEATURE_IDS)[number]
