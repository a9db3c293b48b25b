/** Where most hosts keep what they show, and so where a target without a folder leads. */
export const PASTA_PADRAO = '/public_html'
