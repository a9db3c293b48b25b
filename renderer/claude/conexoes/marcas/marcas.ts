import type { ReactNode } from 'react'
import { Exa, Firecrawl, Tavily } from './busca'
import { Context7, Degraus, GitHub, Sentry } from './codigo'
import { Airtable, Elastic, Grafo, Notion, Sanity, Supabase } from './dados'
import { Canva, Figma, Magic } from './design'
import { Asana, Atlassian, HubSpot, Intercom, Linear, PostHog, Slack } from './negocio'
import { PayPal, Shopify, Square, Stripe, Wix } from './pagamentos'
import { Cloudflare, Heroku, Hostinger, Netlify, Vercel } from './publicar'
import { Browserbase, Chrome, Playwright } from './qualidade'

/** The marks of the connectors, by their ids. */
export const MARCAS: ReadonlyMap<string, () => ReactNode> = new Map([
  ['hostinger', Hostinger],
  ['netlify', Netlify],
  ['vercel', Vercel],
  ['cloudflare', Cloudflare],
  ['heroku', Heroku],
  ['supabase', Supabase],
  ['notion', Notion],
  ['airtable', Airtable],
  ['sanity', Sanity],
  ['elasticsearch', Elastic],
  ['memoria-mcp', Grafo],
  ['figma', Figma],
  ['figma-local', Figma],
  ['canva', Canva],
  ['magic21', Magic],
  ['github', GitHub],
  ['context7', Context7],
  ['pensar', Degraus],
  ['sentry', Sentry],
  ['playwright', Playwright],
  ['chrome-devtools', Chrome],
  ['browserbase', Browserbase],
  ['stripe', Stripe],
  ['stripe-local', Stripe],
  ['paypal', PayPal],
  ['square', Square],
  ['shopify', Shopify],
  ['wix', Wix],
  ['firecrawl', Firecrawl],
  ['tavily', Tavily],
  ['exa', Exa],
  ['linear', Linear],
  ['slack', Slack],
  ['atlassian', Atlassian],
  ['asana', Asana],
  ['hubspot', HubSpot],
  ['intercom', Intercom],
  ['posthog', PostHog],
])
