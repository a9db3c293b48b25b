export const app = { getVersion: () => 'x' }
