-- What the hero wears, and whether he rides. The tab "Hero" changes it.
return {suit = "wanderer", weapon = "sword", mount = "foot"}
